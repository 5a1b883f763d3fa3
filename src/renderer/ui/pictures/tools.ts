/** The address by which a view is told of a picture. */
export const art = (url: string): string => new URL(url, location.href).href;

/** Waits until what a person has done shows. */
export const settled = (ms = 200) => new Promise((resolve) => setTimeout(resolve, ms));
