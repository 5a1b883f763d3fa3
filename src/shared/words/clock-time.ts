/** "4:02", and from an hour on "1:04:02"; a part of a second doesn't count. */
export function clockTime(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  const hours = Math.floor(whole / 3600);
  const two = (part: number) => String(part).padStart(2, '0');
  const minutes = Math.floor(whole / 60) % 60;
  return `${hours > 0 ? `${hours}:${two(minutes)}` : minutes}:${two(whole % 60)}`;
}

/** "1:30", "1:02:03" or "90"; an empty text is 0, and null is no time. */
export function readClockTime(text: string): number | null {
  if (text.trim() === '') return 0;
  const parts = text.split(':').map((part) => part.trim());
  if (parts.length > 3 || !parts.every((part) => /^(\d+\.?\d*|\.\d+)$/.test(part))) return null;
  return parts.reduce((total, part) => total * 60 + Number(part), 0);
}
