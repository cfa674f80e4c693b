; Results of the MPI benchmarks, and of the programs that show whether MPI works at all.

; One program of a suite on some nodes. The lists run side by side: a size of messages in
; bytes, what was measured with it (a column's title), and the value. result: PASS, FAIL or
; ERROR.
(defclass BENCH
  (is-a ROW)
  (slot provider)
  (slot test-name)
  (slot test-version)
  (slot exit-code)
  (slot result)
  (multislot data-size)
  (multislot test-parameter)
  (multislot values)
  (multislot bandwidth)
  (multislot latency)
  (multislot message-rate))

(defclass SAPRO (is-a BENCH))
(defclass QUILLON_POINT_TO_POINT (is-a BENCH))
(defclass QUILLON_COLLECTIVES (is-a BENCH))

; Two hosts, in MB/s, microseconds and messages a second. What is expected is only known
; for the adapters of network_device.clp. endpoints: local or remote.
(defclass PAIR
  (is-a ROW)
  (slot option_id)
  (multislot arch)
  (slot velloc_fabrics)
  (slot velloc_ofi_provider)
  (slot bandwidth)
  (slot latency)
  (slot message-rate)
  (slot endpoints)
  (slot expected-bandwidth)
  (slot expected-latency))

(defclass SAPRO_PINGPONG (is-a PAIR))
(defclass SAPRO_UNIBAND (is-a PAIR))

; Whether a node has a program: toolnames holds its provider's name, or nothing.
(defclass TOOL
  (is-a ROW)
  (slot subcluster)
  (slot architecture)
  (multislot toolnames))

(defclass QUILLON_BW_TOOL (is-a TOOL))
(defclass QUILLON_LATENCY_TOOL (is-a TOOL))
(defclass QUILLON_MBW_MR_TOOL (is-a TOOL))
(defclass QUILLON_BIBW_TOOL (is-a TOOL))
(defclass QUILLON_ALLGATHER_TOOL (is-a TOOL))
(defclass QUILLON_ALLGATHERV_TOOL (is-a TOOL))
(defclass QUILLON_ALLTOALL_TOOL (is-a TOOL))
(defclass QUILLON_ALLTOALLV_TOOL (is-a TOOL))
(defclass QUILLON_ALLREDUCE_TOOL (is-a TOOL))
(defclass QUILLON_BARRIER_TOOL (is-a TOOL))
(defclass QUILLON_BCAST_TOOL (is-a TOOL))
(defclass QUILLON_GATHER_TOOL (is-a TOOL))
(defclass QUILLON_GATHERV_TOOL (is-a TOOL))
(defclass QUILLON_REDUCE_TOOL (is-a TOOL))
(defclass QUILLON_REDUCE_SCATTER_TOOL (is-a TOOL))
(defclass QUILLON_SCATTER_TOOL (is-a TOOL))
(defclass QUILLON_SCATTERV_TOOL (is-a TOOL))
(defclass QUILLON_IALLGATHER_TOOL (is-a TOOL))
(defclass QUILLON_IALLGATHERV_TOOL (is-a TOOL))
(defclass QUILLON_IALLREDUCE_TOOL (is-a TOOL))
(defclass QUILLON_IALLTOALL_TOOL (is-a TOOL))
(defclass QUILLON_IALLTOALLV_TOOL (is-a TOOL))
(defclass QUILLON_IALLTOALLW_TOOL (is-a TOOL))
(defclass QUILLON_IBARRIER_TOOL (is-a TOOL))
(defclass QUILLON_IBCAST_TOOL (is-a TOOL))
(defclass QUILLON_IGATHER_TOOL (is-a TOOL))
(defclass QUILLON_IGATHERV_TOOL (is-a TOOL))
(defclass QUILLON_IREDUCE_TOOL (is-a TOOL))
(defclass QUILLON_ISCATTER_TOOL (is-a TOOL))
(defclass QUILLON_ISCATTERV_TOOL (is-a TOOL))

; A run of a program that only shows that MPI works. ends: FALSE when all ranks have done their work,
; but the job hasn't ended well.
(defclass MPI_JOB
  (is-a ROW)
  (slot ends (default TRUE)))

; Whether a node takes part in runs across nodes (status PASS or FAIL), and over what.
(defclass PENNICK
  (is-a MPI_JOB)
  (slot option_id)
  (slot velloc_fabrics)
  (slot velloc_ofi_provider)
  (slot status))

; A run on the node alone: valid_lines ranks have started.
(defclass QUARRANT
  (is-a MPI_JOB)
  (slot mpi_path)
  (slot valid_lines))

; The address that the node perspective-node_id sees for node_id.
(defclass LINDLE
  (is-a ROW)
  (slot ip-address)
  (slot perspective-node_id))
