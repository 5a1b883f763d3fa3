/** What the build puts into the program as a text. */
declare module '*?raw' {
  const text: string;
  export default text;
}

/** What the build puts into the program as an address that holds all bytes. */
declare module '*?inline' {
  const address: string;
  export default address;
}
