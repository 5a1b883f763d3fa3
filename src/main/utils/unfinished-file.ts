/** What is fetched stands beside its place until it is there whole. A power cut leaves it so, and no row knows of it. */
export const unfinishedPath = (path: string, attempt: number | '' = ''): string => `${path}.part${attempt}`;

export const isUnfinished = (path: string): boolean => /\.part\d*$/.test(path);
