/** The class that gives a section's row, bar or block its colour. */
export function sectionColour(type: string): string {
  if (type === 'verse' || type === 'chorus') return `qx-${type}`;
  return type === 'bridge' || type === 'tag' ? 'qx-bridge' : 'qx-other';
}
