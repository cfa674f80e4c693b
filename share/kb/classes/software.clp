; Compilers, libraries, drivers and the environment of the shell.

; One environment variable. value is what must be equal on the nodes of a role if
; require-uniformity says so: of PATH and other lists of folders only the common ones.
(defclass ENVIRONMENT
  (is-a ROW)
  (slot variable)
  (slot value (default ""))
  (slot true-value (default ""))
  (slot require-uniformity))

; The value for a message: that of a list of folders has a colon in front.
(defmessage-handler ENVIRONMENT get-shown-value ()
  (if (and (neq ?self:value ?self:true-value) (eq (str-index ":" ?self:value) 1))
    then (sub-string 2 (str-length ?self:value) ?self:value)
    else ?self:value))

; Components with their versions and the providers that have told them; the lists run side by side,
; also those of row-id and row-db. types: EXECUTABLE or SHARED_OBJECT.
(defclass COMPONENT_VERSIONS
  (is-a ROW)
  (multislot toolnames)
  (multislot providers)
  (multislot versions))

(defclass DORLAN_VERSIONS (is-a COMPONENT_VERSIONS))

(defclass PARVEX_VERSIONS
  (is-a COMPONENT_VERSIONS)
  (multislot types))

; The shared libraries that programs find, side by side with architecture and version.
(defclass MARROCK
  (is-a ROW)
  (multislot libraries)
  (multislot architectures)
  (multislot versions))

; A kernel driver as the provider sees it: dmesg, lsmod or modinfo. The version is NA where
; that doesn't tell it, or where modinfo complains about the driver (see driver_err).
(defclass DRIVER
  (is-a ROW)
  (multislot role)
  (slot provider)
  (slot driver_err (default ""))
  (slot driver_name)
  (slot exit_code)
  (slot driver_version))

; What is compared where the version isn't told.
(defmessage-handler DRIVER get-presence () loaded)
; Empty where modinfo has complained, as it doesn't find the driver.
(defmessage-handler DRIVER get-version ()
  (if (and (eq ?self:driver_version NA) (neq ?self:driver_err "")) then "" else ?self:driver_version))
