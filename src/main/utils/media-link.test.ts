/*
 * Mixes good and bad links in one filter.
 */
import { expect, it } from 'vitest';
import { isFollowableMediaLink, MEDIA_LINK_HOST } from './media-link';

it('follows a link to the media host alone', () => {
  const host = MEDIA_LINK_HOST;
  // Parsing lowers the host and drops 443, the default port of https; 8443 below stays in `host`
  // and fails the comparison.
  const followed = [`https://${host}/a.jpg`, `https://${host.toUpperCase()}:443/`];
  const left = [
    ...[`http://${host}/a`, `https://${host}.example.com/`, `https://a.${host}/`, `https://${host}:8443/`],
    ...[`https://me:secret@${host}/`, `https://me@${host}/`, `${host}/a.jpg`, '', 5, null, undefined],
  ];
  expect([...followed, ...left].filter(isFollowableMediaLink)).toEqual(followed);
});
