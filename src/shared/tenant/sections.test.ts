/*
 * Checks which sections a brand gets and where the application lands, varying one configuration a
 * part at a time.
 */
import { expect, it } from 'vitest';
import { landingSection, visibleSections } from './sections';

it('offers the sections that are not switched off, under the names the brand gives, and lands on one of them', () => {
  const config = {
    modules: { library: false, store: true },
    navigation: { defaultSection: 'downloads', labels: { store: 'Browse', downloads: '' } },
  };
  // The empty label falls back to the built-in "Downloads", and playlists, absent from `modules`,
  // counts as switched on.
  expect(visibleSections(config)).toEqual([
    { name: 'store', label: 'Browse' },
    { name: 'downloads', label: 'Downloads' },
    { name: 'playlists', label: 'Playlists' },
  ]);
  expect(landingSection(config)).toBe('downloads');
  // The library is switched off, so the wish for it gives way to the first visible section.
  expect(landingSection({ ...config, navigation: { defaultSection: 'library' } })).toBe('store');
  const modules = { library: false, store: false, downloads: false, playlists: false };
  expect(landingSection({ ...config, modules })).toBe('settings');
  expect(landingSection(null)).toBe('settings');
});
