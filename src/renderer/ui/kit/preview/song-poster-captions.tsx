/*
 * Lays a song's title, author, credit lines and the tenant's logo over its picture. The title is
 * split into groups, each in a span of its own with a space between them. Author, logo and details
 * leave no element behind when they are empty, and the whole is hidden from assistive technology.
 */
import { packagedImage } from '../../../../shared/packaged-image';
import { songTitleGroups } from '../../../../shared/songs/look/title-runs';
import { creditDetailLines } from '../../../../shared/songs/lyrics/credit-lines';
import type { SongPackage } from '../../../../shared/songs/package/manifest';
import { useOptionalShellApi } from '../../window/shell-api';

export type SongPosterText = Pick<SongPackage, 'title' | 'author' | 'ccli' | 'copyright'>;

/** A song's credits over its picture, as the room reads them. A box of another shape cuts them as it cuts the picture. */
export function SongPosterCaptions({ text }: { readonly text: SongPosterText }) {
  // Any missing step, from the shell API to the brand, ends in no logo rather than an error.
  const logo = useOptionalShellApi()?.tenant.config?.brand.subscribeLogo;
  // A name of blanks alone trims to an empty string, so no empty brackets are drawn.
  const author = text.author?.trim();
  const details = creditDetailLines(text);
  return (
    <span className="qx-song-poster-captions" aria-hidden="true">
      <span className="qx-song-poster-title">
        <span>
          {[...songTitleGroups(text.title).entries()].map(([place, run]) => (
            <span key={place}>
              {place > 0 && ' '}
              <span className="qx-song-poster-title-run">{run}</span>
            </span>
          ))}
        </span>
        {author && <span className="qx-song-poster-author qx-line">({author})</span>}
      </span>
      {logo && <img className="qx-song-poster-logo" src={packagedImage(`${logo}.png`)} alt="" />}
      {details.length > 0 && (
        <span className="qx-song-poster-details">
          {details.map((line) => (
            <div key={line}>{line}</div>
          ))}
        </span>
      )}
    </span>
  );
}
