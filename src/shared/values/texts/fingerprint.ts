/** Eight hexadecimal digits that tell one text from another without saying what it is (FNV-1a, 32 bits). */
export function fingerprint(text: string): string {
  let digest = 2166136261;
  for (let index = 0; index < text.length; index += 1) {
    digest = Math.imul(digest ^ text.charCodeAt(index), 16777619);
  }
  return (digest >>> 0).toString(16).padStart(8, '0');
}
