/*
 * Picks the section to send somebody to when no store can be shown, with the words for the button
 * and the message. The library comes first, then playlists, then downloads, and the answer is
 * never empty.
 */
import type { TenantConfig } from '../../../../../shared/tenant/config';
import { isModuleEnabled, NAVIGABLE_SECTIONS, type SectionName } from '../../../../../shared/tenant/sections';

type Navigation = Pick<TenantConfig, 'modules' | 'navigation'>;

/** Where somebody can go from a Store that has nothing to show. */
export function noStoreEscape(config: Navigation): {
  readonly section: SectionName;
  readonly label: string;
  readonly text: string;
} {
  const isEnabled = (name: SectionName) => isModuleEnabled(config, name);
  if (isEnabled('library')) {
    return {
      section: 'library',
      label: 'Browse library',
      text: 'Choose a store from your library to browse its products.',
    };
  }
  // Downloads is chosen only if playlists is off and downloads is on; with both off, playlists
  // remains the answer.
  const section = !isEnabled('playlists') && isEnabled('downloads') ? 'downloads' : 'playlists';
  // Used where the brand's configuration gives the section no label, or an empty one.
  const usual = NAVIGABLE_SECTIONS.find(({ name }) => name === section)?.label;
  return {
    section,
    label: `Go to ${config.navigation?.labels?.[section] || usual}`,
    text: 'We could not open the store. Try another section, or restart the app.',
  };
}
