/**
 * How Node runs the application. All that is downloaded passes through its memory: a heap that begins small would be cleared
 * up a hundred times a gigabyte, and a running service stand still each time.
 */
export const nodeOptions = ['--initial-old-space-size=128'];
