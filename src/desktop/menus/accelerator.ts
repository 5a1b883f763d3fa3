import type { KeyInput } from '../types';

// Pages use this file too: no Node and no DOM here.

/** What both a browser's keyboard event and a test's plain object have. */
interface KeyEvent {
  readonly type: string;
  readonly key: string;
  readonly code: string;
  readonly ctrlKey: boolean;
  readonly shiftKey: boolean;
  readonly altKey: boolean;
  readonly metaKey: boolean;
}

/** The key as shortcuts name it: where a layout writes other letters or signs, by its place on the keyboard. */
export function keyInputOf(event: KeyEvent): KeyInput {
  const place = /^(?:Key([A-Z])|Digit(\d))$/.exec(event.code);
  // On macOS, Option with a letter is often "Dead": an accent that waits for its vowel.
  const writesLatin = event.key !== 'Dead' && (/^[\w+\-=]$/.test(event.key) || event.key.length > 1);
  return {
    type: event.type === 'keyup' ? 'keyUp' : 'keyDown',
    key: place && !writesLatin ? (place[1]?.toLowerCase() ?? place[2] ?? event.key) : event.key,
    control: event.ctrlKey,
    shift: event.shiftKey,
    alt: event.altKey,
    meta: event.metaKey,
  };
}

/** Whether the key press is the accelerator, for example "Mod+Shift+N" or "F11". */
export function matchesAccelerator(accelerator: string, input: KeyInput, isMac: boolean): boolean {
  const { key, modifiers } = parse(accelerator);
  const wants = (...names: string[]) => names.some((name) => modifiers.includes(name));
  // The plus is a shifted key on most layouts, and people press it without the shift.
  const isPlus = key === 'plus' && (input.key === '+' || input.key === '=');
  return (
    input.type === 'keyDown' &&
    (isPlus || (input.key.toLowerCase() === key && input.shift === wants('shift'))) &&
    input.control === wants('control', isMac ? '' : 'mod') &&
    input.meta === wants('meta', isMac ? 'mod' : '') &&
    input.alt === wants('alt')
  );
}

/** The accelerator as a menu shows it. */
export function acceleratorLabel(accelerator: string, isMac: boolean): string {
  const names: Readonly<Record<string, string>> = isMac
    ? { mod: '⌘', control: '⌃', shift: '⇧', alt: '⌥', meta: '⌘', plus: '+' }
    : { mod: 'Ctrl', control: 'Ctrl', meta: 'Super', plus: '+' };
  const parts = accelerator.split('+').map((part) => names[part.toLowerCase()] ?? part);
  return parts.join(isMac ? '' : '+');
}

/**
 * Whether the page has a use for the key: it writes, edits text, moves the focus or opens the menu there. Any other is kept
 * from the browser, which would load the page anew or open a window of its own, and with it take the keyboard from a running
 * service.
 */
export function isPageKey({ key, control, shift, alt, meta }: KeyInput): boolean {
  // Many keyboards have no Menu key.
  if (key === 'F10' && shift && !control && !alt && !meta) return true;
  if (alt || /^(F\d+|Browser\w+)$/.test(key)) return false;
  if (!control && !meta) return !shift || key !== 'Escape';
  const edits = shift ? /^([vz]|Arrow\w+|Home|End)$/i : /^([acvxyz]|Arrow\w+|Home|End|Backspace|Delete|Insert)$/i;
  return edits.test(key);
}

function parse(accelerator: string): { key: string; modifiers: readonly string[] } {
  const parts = accelerator.toLowerCase().split('+');
  return { key: parts.at(-1) ?? '', modifiers: parts.slice(0, -1) };
}
