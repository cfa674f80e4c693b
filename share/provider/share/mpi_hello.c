/* mpi_hello SECONDS: every rank exchanges a message with every other, then greets. A rank that
   isn't done in time ends, even if its launcher is gone. Old C, for any site's compiler. */
#define _POSIX_C_SOURCE 200112L

#include <mpi.h>
#include <stdio.h>
#include <stdlib.h>
#include <unistd.h>

static void fail(const char* why) {
    fprintf(stderr, "mpi_hello: %s\n", why);
    MPI_Abort(MPI_COMM_WORLD, 1);
}

int main(int argc, char** argv) {
    /* 8,000 bytes fill a large packet where nodes send any: a switch may drop those. */
    static int sent[2000], received[2000];
    const int count = sizeof sent / sizeof *sent;
    char host[256] = "";
    int rank, size, distance, i;

    if (argc > 1)
        alarm(atoi(argv[1]));
    MPI_Init(&argc, &argv);
    MPI_Comm_rank(MPI_COMM_WORLD, &rank);
    MPI_Comm_size(MPI_COMM_WORLD, &size);
    if (size < 2)
        fail("a rank is alone: do mpicc and mpirun belong to the same MPI?");

    for (i = 0; i < count; ++i)
        sent[i] = rank;

    /* A collective operation might find its way around a broken route. */
    for (distance = 1; distance < size; ++distance) {
        const int to = (rank + distance) % size, from = (rank + size - distance) % size;
        MPI_Sendrecv(sent, count, MPI_INT, to, 0, received, count, MPI_INT, from, 0, MPI_COMM_WORLD,
                     MPI_STATUS_IGNORE);
        for (i = 0; i < count; ++i)
            if (received[i] != from)
                fail("a message has arrived damaged");
    }

    gethostname(host, sizeof host - 1);
    printf("Hello world: rank %d of %d running on %s\n", rank, size, host);
    fflush(stdout);
    MPI_Finalize();
    return 0;
}
