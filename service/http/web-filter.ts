import type { Accidents } from '../accidents';
import { html, redirect, type WrittenAnswer } from './answer';

const PAGE_ADDRESS = '/blocked';

/** What a web filter answers in the service's place, as those of schools and offices do; null while there is none. */
export function answerOfFilter(accidents: Accidents, address: string): WrittenAnswer | null {
  if (address === PAGE_ADDRESS) return html(PAGE);
  // The service's own page stands on this side of it, or nobody could lift it there.
  if (/^\/(accidents.*)?$/.test(address)) return null;
  const filter = accidents.happens('filtered', address);
  if (!filter) return null;
  return filter.status === 302 ? { ...redirect(PAGE_ADDRESS), status: 302 } : html(PAGE, filter.status);
}

const PAGE = `<!doctype html>
<html lang="en"><title>Blocked</title><h1>This site is blocked</h1><p>Ask your network's administrator.</p></html>`;
