/** A page's place in the list of pages. */
export interface Section {
  readonly name: SectionName;
  readonly label: string;
  /**
   * The player's sections go without one; the sections outside that group each have theirs.
   */
  readonly icon?: string;
}

export type SectionName =
  | 'account'
  | 'audio-setup'
  | 'levels'
  | 'songs'
  | 'keyboard'
  | 'displays'
  | 'ccli'
  | 'playback'
  | 'storage'
  | 'help'
  | 'privacy'
  | 'terms';

/**
 * Belongs to neither list, so `otherSections` doesn't return it and whoever draws the pages has to
 * place it.
 */
export const ACCOUNT: Section = { name: 'account', label: 'Account Details', icon: 'user' };

/** What the player does: they stand together under one name. */
export const PLAYER_SECTIONS: readonly Section[] = [
  { name: 'audio-setup', label: 'Audio Setup' },
  { name: 'levels', label: 'Levels' },
  { name: 'songs', label: 'Songs' },
  { name: 'keyboard', label: 'Keyboard & Remotes' },
  { name: 'displays', label: 'Displays' },
];

/**
 * Kept out of `OTHERS` because it depends on a gate. When it is there, it comes before Playback.
 */
const CCLI: Section = { name: 'ccli', label: 'CCLI', icon: 'copyright' };

/**
 * The order here is the order in which `otherSections` returns them.
 */
const OTHERS: readonly Section[] = [
  { name: 'playback', label: 'Playback', icon: 'circle-play' },
  { name: 'storage', label: 'Data & Storage', icon: 'hard-drive' },
  { name: 'help', label: 'Help & Support', icon: 'circle-question' },
  { name: 'privacy', label: 'Privacy Notice', icon: 'shield-halved' },
  { name: 'terms', label: 'Terms of Service', icon: 'file-lines' },
];

/** The sections after the player's. */
export const otherSections = ({ ccli }: { readonly ccli: boolean }): readonly Section[] =>
  ccli ? [CCLI, ...OTHERS] : OTHERS;
