import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** What the browser keeps in a profile, as far as it has to find there what it may not ask the operator. */
export interface Preferences {
  readonly browser?: object;
  readonly spellcheck?: { readonly dictionaries?: readonly string[] };
  readonly credentials_enable_service?: boolean;
  readonly protocol_handler?: {
    /** By the site, the schemes whose links it may hand to another program without a question. */
    readonly allowed_origin_protocol_pairs?: Readonly<Record<string, Readonly<Record<string, boolean>>>>;
  };
}

/** Changes the preferences of a profile that no browser uses; `change` answers its argument when they are right already. */
export function changePreferences(profileFolder: string, change: (kept: Preferences) => Preferences): void {
  const folder = join(profileFolder, 'Default');
  const file = join(folder, 'Preferences');
  // The window manager draws the frames, so that it can leave them out.
  const kept = readPreferences(file) ?? { browser: { custom_chrome_frame: false } };
  const changed = change(kept);
  if (changed === kept) return;
  mkdirSync(folder, { recursive: true });
  writeFileSync(`${file}.new`, JSON.stringify(changed));
  renameSync(`${file}.new`, file);
}

function readPreferences(file: string): Preferences | null {
  try {
    const value: Preferences | null = JSON.parse(readFileSync(file, 'utf8'));
    return typeof value === 'object' ? value : null;
  } catch {
    // Not there yet, or cut short: the browser would begin anew too.
    return null;
  }
}
