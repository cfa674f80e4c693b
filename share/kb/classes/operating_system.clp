; Limits, services and settings of the operating system.

; How many kB a process may lock in memory, -1 for any number.
(defclass FESKER_CONFIG
  (is-a ROW)
  (slot memlock)
  (slot error (default "")))

; Units of the service manager; the lists run side by side.
(defclass SYSCTL_STATUS
  (is-a NODE_ROW)
  (multislot service-names)
  (multislot load-statuses)
  (multislot active-states)
  (multislot sub-states)
  (multislot descriptions))

; Kernel parameters, side by side too. Every node lists those of all nodes, with "" for
; what it lacks. status-list: uniform, non-uniform, or extra when another node lacks it.
(defclass PETTICK
  (is-a NODE_ROW)
  (multislot params)
  (multislot values)
  (multislot status-list))
