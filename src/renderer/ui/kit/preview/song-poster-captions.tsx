import { Fragment } from 'react';
import { songTitleGroups } from '../../../../shared/songs/look/title-runs';
import { creditDetailLines } from '../../../../shared/songs/lyrics/credit-lines';
import type { SongPackage } from '../../../../shared/songs/package/manifest';

export type SongPosterText = Pick<SongPackage, 'title' | 'author' | 'ccli' | 'copyright'>;

/** A song's credits over its picture, sized by the width of the box that they lie in. */
export function SongPosterCaptions({ text }: { readonly text: SongPosterText }) {
  const author = text.author?.trim();
  const details = creditDetailLines(text);
  return (
    <span className="qx-song-poster-captions" aria-hidden="true">
      <span className="qx-song-poster-title">
        <span>
          {songTitleGroups(text.title).map((run) => (
            <Fragment key={run}>
              <span className="qx-song-poster-title-run">{run}</span>{' '}
            </Fragment>
          ))}
        </span>
        {author && <span className="qx-song-poster-author">({author})</span>}
      </span>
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
