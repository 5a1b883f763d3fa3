/** The address of a picture that ships with the windows' pages, by its path among them. */
export function packagedImage(path: string): string {
  return `/images/${path}`;
}
