import type { Accident } from '../accidents';

/** What can be made to happen from the front page, each where it usually does. */
export const ACCIDENT_MENU: readonly { readonly title: string; readonly accident: Accident }[] = [
  {
    title: 'An address has run out',
    accident: { what: 'refused', status: 403, code: 'expired', at: '/files/', times: 1 },
  },
  { title: 'A file breaks off halfway', accident: { what: 'dropped', at: '/files/', times: 1 } },
  { title: 'The line is slow', accident: { what: 'slow', bytesPerSec: 250_000, at: '/files/' } },
  { title: 'A save is not answered', accident: { what: 'unanswered', at: '/player/playlists/', times: 1 } },
  { title: 'A file is announced too long', accident: { what: 'wrong-length', by: 1000, at: '/files/', times: 1 } },
  ...[401, 403, 404, 410, 429, 500].map((status) => ({
    title: `Refused with ${status}`,
    accident: { what: 'refused', status, at: '/v2/me/', times: 1 } as const,
  })),
  ...([200, 302, 403, 404] as const).map((status) => ({
    title: `A web filter answers everything with ${status}`,
    accident: { what: 'filtered', status, at: '' } as const,
  })),
  { title: 'The seller takes an item back', accident: { what: 'withdrawn', at: 'prod_good_to_be_here' } },
  {
    title: 'The seller replaces a file',
    accident: { what: 'replaced', at: 'good-to-be-here-standard', by: 'good-to-be-here-standard-2' },
  },
  { title: 'Playlists need a later version', accident: { what: 'too-new', at: 'playlists' } },
  { title: 'An update is required', accident: { what: 'update-required', at: '' } },
  {
    title: 'Support asks for diagnostics',
    accident: { what: 'diagnostics-wanted', at: '', request: 'request-1', note: 'There was no sound on Sunday.' },
  },
];
