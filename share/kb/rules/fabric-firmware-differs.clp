(defrule fabric-firmware-differs
  "Fabric adapters don't have the same firmware on all nodes of a role."
  =>
  (compare-values (id "fabric-firmware-differs") TARN_FW_VER fw_ver "the firmware"))
