#!/bin/sh
# not_found.sh PROGRAM: says that the node lacks a program that a check needs, in the words by which the
# analysis knows it.
echo "$1: GORV_LOCATION_NOT_FOUND" >&2
