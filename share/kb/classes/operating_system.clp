; Limits, services and settings of the operating system.

; How many kB a process may lock in memory, -1 for any number. Where an error says that this is
; unknown, it is 0.
(defclass FESKER_CONFIG
  (is-a ROW)
  (slot memlock)
  (slot error (default "")))

; Units of the service manager, as systemctl prints them (the name of the class misleads); the
; lists run side by side. health: ok, failed, restarting (again and again), hanging (while it starts
; or stops) or unreadable (its file has a bad setting).
; missing: the services and mounts that half of the alike nodes have for boot and run, but not this
; one.
(defclass SYSCTL_STATUS
  (is-a NODE_ROW)
  (multislot service-names)
  (multislot load-statuses)
  (multislot active-states)
  (multislot sub-states)
  (multislot descriptions)
  (multislot health)
  (multislot missing))

; What a message calls a unit.
(deffunction kind-of-unit (?name)
  (bind ?kind service)
  (progn$ (?other (create$ mount automount swap timer socket path scope slice target device))
    (if (str-index (str-cat "." ?other " ") (str-cat ?name " ")) then (bind ?kind ?other)))
  ?kind)

; Kernel parameters, side by side too. Every node lists those of all nodes, with "" for
; what it lacks. status-list: uniform, non-uniform, or extra when another node lacks it, which may
; just have failed to tell it.
(defclass PETTICK
  (is-a NODE_ROW)
  (multislot params)
  (multislot values)
  (multislot status-list)
  (multislot lacking)) ; some of params

; How the kernel was built; the lists run side by side. Without a file that tells it, stderr
; says so and they are empty.
(defclass CADDOW
  (is-a NODE_ROW)
  (multislot params)
  (multislot values))

; Whether the client of the parallel file system is loaded: ok or error.
(defclass TAVISH
  (is-a ROW)
  (slot kernel_modules_loaded))

; A server target of the file system as a client sees it: active is TRUE or FALSE.
(defclass TAVISH_TARGET
  (is-a ROW)
  (slot target)
  (slot active))

; A mount point of the file system: mounted is TRUE or FALSE. num_object_targets: how many
; targets the file system has; write_object_targets: over how many a file is spread.
(defclass TAVISH_MOUNT_POINT
  (is-a ROW)
  (slot mount_point)
  (slot fs_name)
  (slot mounted)
  (slot num_object_targets)
  (slot write_object_targets))

; Whether the node is known not to have mounted the file system of a target, as of scratch-OST0001-osc:
; then it sees none of its targets.
(deffunction is-unmounted (?node ?target)
  (bind ?is-unmounted FALSE)
  (do-for-all-instances ((?mount TAVISH_MOUNT_POINT))
    (and (member$ ?node ?mount:node_id)
         (eq 1 (str-index (str-cat ?mount:fs_name "-") (str-cat ?target))))
    (if (eq ?mount:mounted TRUE) then (return FALSE))
    (bind ?is-unmounted TRUE))
  ?is-unmounted)

; The tools that a node has.
(defclass TOOL_SET
  (is-a ROW)
  (multislot toolnames))

(defclass QUINDLE (is-a TOOL_SET))
(defclass LARRAP-TOOL-SET (is-a TOOL_SET))

; Shells that work, side by side with what each of them printed, and those that are there but don't:
; programs, and links to these. unknown: those that were tried, without a result that can be read.
(defclass SHELLS-TOOL-SET
  (is-a TOOL_SET)
  (multislot stdouts)
  (multislot broken)
  (multislot broken-links)
  (multislot unknown))

; Visualization tools, side by side with their versions and with what they printed besides.
; A version is none when the tool told none, invalid when it complained instead.
(defclass PELLOW-TOOL-SET
  (is-a TOOL_SET)
  (multislot versions)
  (multislot stdouts))

; The layers of the platform specification that a node says it satisfies.
(defclass KAVRO_CALDER_VERSION
  (is-a ROW)
  (multislot layer))

; How many nodes of the cluster have a role, for each node, and how many the site expects.
(defclass ROLE_COUNT
  (is-a USER)
  (multislot node_id)
  (multislot row-id)
  (multislot row-db))

(defclass ROLES-application
  (is-a ROLE_COUNT)
  (slot node-count-application)
  (slot expected-node-count-application))

(defclass ROLES-control
  (is-a ROLE_COUNT)
  (slot node-count-control)
  (slot expected-node-count-control))

(defclass ROLES-storage
  (is-a ROLE_COUNT)
  (slot node-count-storage)
  (slot expected-node-count-storage))
