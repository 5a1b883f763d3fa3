/*
 * Draws one of the operator's files as a line in the list, where a press on the line itself
 * chooses the file through media.choose. While the file is being named, the same line holds the
 * title field in place of that button. Saving, finding and the other actions are buttons beside
 * it, and reach the copies or the media store that the page shares.
 */
import { toFileUrl } from '../../../../../../shared/files/file-url';
import { Icon } from '../../../../kit/controls/icon';
import { IconButton } from '../../../../kit/controls/icon-button';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { useCapturedPoster } from '../../../../kit/stills/use-stills';
import { Spell } from '../../../../window/spelling/spelling';
import { MEDIA_GLYPHS, mediaIssue, mediaKind, mediaLines, mediaName, mediaPicture } from '../../facts/media/my-media';
import { isSuitable } from '../../facts/stock/suitable';
import { usePicker, usePickerState } from '../picker-context';
import { useOpenMedia } from './media-context';
import { FindFileButton, MediaActions, type MediaProps, TitleField, useIsNaming, useUnsaved } from './media-parts';
import './media.css';

/** An own file in a line: it is pressed to be chosen. */
export function MediaRow({ item }: MediaProps) {
  const { host } = usePicker();
  const { media, copies } = useOpenMedia();
  // Disables the choice in each row while one is being handed over, so a second press can't start
  // another.
  const isTaking = usePickerState((state) => state.isTaking);
  const isNaming = useIsNaming(item);
  const unsaved = useUnsaved(item);
  // A captured still, offered as the second source for the thumbnail.
  const still = useCapturedPoster(item.file_id);
  const kind = mediaKind(item);
  const fits = isSuitable(host.types, kind);
  const issue = mediaIssue(item);
  // Kept apart from the words because it is drawn both in the button and beside the title field.
  // The item's own picture is the first source and the still the second, with the glyph of its
  // kind for when there is neither.
  const thumb = (
    <span className="qx-item-thumb compact">
      <ReadablePicture
        sources={[toFileUrl(mediaPicture(item)) || null, still]}
        otherwise={<Icon name={MEDIA_GLYPHS[kind]} />}
      />
    </span>
  );
  // An issue takes the place of the usual lines about the file, while "Unsuitable" is added below
  // either of them.
  const words = (
    <span className="qx-row-words">
      <div className="qx-line">{mediaName(item)}</div>
      {issue ? (
        <div className="qx-line qx-tone-warning">
          <Spell>{issue}</Spell>
        </div>
      ) : (
        mediaLines(item).map((line) => (
          <div key={line} className="qx-line">
            {line}
          </div>
        ))
      )}
      {!fits && (
        <div>
          <Spell>Unsuitable</Spell>
        </div>
      )}
    </span>
  );
  // The title field replaces the button instead of sitting in it, since HTML allows no input
  // inside a button. Save and "Find file" step aside during naming, but MediaActions stays, as it
  // then holds the button that cancels. The tabIndex of -1 lets code focus the row without making
  // it a stop for the Tab key.
  return (
    // The keyboard goes on in it once its name is written.
    <div className="shared-slide-row qx-media-row" data-part="row" data-file-id={item.file_id} tabIndex={-1}>
      {isNaming ? (
        <>
          {thumb}
          <TitleField item={item} />
        </>
      ) : (
        <button
          type="button"
          className="qx-media-choice"
          disabled={!fits || item.file_missing || isTaking}
          onClick={() => void media.choose(item)}
        >
          {thumb}
          {words}
        </button>
      )}
      {unsaved && !isNaming && (
        <IconButton
          icon="floppy-disk"
          label="Save in the app"
          busy={unsaved === 'saving'}
          onClick={() => void copies.save(item.file_id)}
        />
      )}
      {item.file_missing && !isNaming && <FindFileButton item={item} />}
      <MediaActions item={item} />
    </div>
  );
}
