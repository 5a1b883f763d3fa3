/*
 * Draws one held file of the operator as a button row: its picture or a glyph, its name, a saved
 * line and a line for each warning. The row reads the open item and the missing originals through
 * selectors, and a click hands its key to the panel, which does the opening.
 */
import { memo } from 'react';
import { toFileUrl } from '../../../../../../shared/files/file-url';
import type { MyMediaHeldItem } from '../../../../../../shared/ipc/user-media';
import { Icon } from '../../../../kit/controls/icon';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { Spell } from '../../../../window/spelling/spelling';
import { mediaGlyph, mediaKeyOf, mediaNameOf, mediaWarnings, savedInAppLine } from '../../facts/my-media';
import { useDownloads, useMyMedia, useOpenItem } from '../../state/context';

/** One of the operator's own files. */
export const MediaRow = memo(({ media }: { readonly media: MyMediaHeldItem }) => {
  const { panel } = useDownloads();
  const key = mediaKeyOf(media);
  // Selects a boolean and not the open key, so the value changes just for the row that opens and
  // the one that closes.
  const isOpen = useOpenItem((state) => state.key === key);
  const isOriginalGone = useMyMedia(({ originalsGone }) => originalsGone.includes(media.fileId));
  // Each warning's text serves as its React key below, so the warnings of one file have to differ
  // from one another.
  return (
    <button
      type="button"
      className={`shared-slide-row qx-item-row ${isOpen ? 'selected' : ''}`.trimEnd()}
      data-part="row"
      onClick={() => void panel.open(key)}
    >
      <span className="qx-item-thumb">
        <ReadablePicture
          sources={[toFileUrl(media.thumbnailPath) || null]}
          otherwise={<Icon name={mediaGlyph(media.mediaType)} />}
        />
      </span>
      <span className="qx-row-words">
        <div className="qx-line">{mediaNameOf(media)}</div>
        <div className="qx-line">
          <Spell>{savedInAppLine(media)}</Spell>
        </div>
        {mediaWarnings(media, isOriginalGone).map((line) => (
          <div key={line} className="qx-line qx-tone-warning">
            <Spell>{line}</Spell>
          </div>
        ))}
      </span>
    </button>
  );
});
