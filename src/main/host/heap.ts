import { setFlagsFromString } from 'node:v8';

/**
 * All that is downloaded passes through this process's memory. Node would clear that up a hundred times a gigabyte, and a
 * running service stand still each time. On Node's command line the same would cost each start: with any flag of this kind
 * there, Node compiles its own modules anew.
 */
export const letHeapGrow = (): void => setFlagsFromString('--heap-growing-percent=400');
