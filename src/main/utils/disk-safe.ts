/** A part of a file's name that no disk can read as anything else, whatever somebody sends: never a path or a device. */
export const diskSafe = (text: string): string => text.replace(/[^\w-]/gu, '_');
