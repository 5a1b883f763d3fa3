/*
 * Draws the background section as one of three things: a card for a file that is still arriving, a
 * card for a background that can be shown, or a button to add one. It holds no background itself.
 * Fit, removal and colour go up through onChange, while adding or replacing goes through onPick.
 * Its only state is whether the colour composer has been opened.
 */
import { useState } from 'react';
import { shownMediaName } from '../../../../../shared/files/names/media-title';
import { audioBackgroundDisplay } from '../../../../../shared/playlists/editor/backdrop-display';
import { BACKGROUND_NONE, type BackgroundValue } from '../../../../../shared/slides/look/background-value';
import { editorColourName } from '../../../../../shared/slides/look/colour-presets';
import { type TextOverlay, textOverlayOf } from '../../../../../shared/slides/look/text-overlay';
import { AddBackgroundButton } from '../../../kit/background/background-actions';
import { BackgroundCard } from '../../../kit/background/background-card';
import { BackgroundComposer } from '../../../kit/background/background-composer';
import { ArrivingCard } from '../../../kit/file-card/arriving-file';
import { PanelSection } from '../../../kit/panel/panel';
import { backgroundPreviewSource, usePosterPreview } from '../../../kit/preview/use-card-previews';
import type { CardPreview } from '../../../window/previews/card-preview';
import { usePlacedFile } from '../../playlists/placed-files';
import { backdropCells } from '../facts/backdrop';

export interface BackdropProps {
  readonly value: BackgroundValue;
  /** What stands before it. */
  readonly words: TextOverlay;
  /** Behind a slideshow, a film fills the room, and the words have all of it. */
  readonly isSlideshow?: boolean;
  readonly previews: CardPreview;
  readonly onPick: () => void;
  /**
   * Takes a whole value, not a part: a new fit is spread over the present value so that its file
   * or colour isn't lost.
   */
  readonly onChange: (value: BackgroundValue) => void;
}

/** What the room sees while something is heard: none, a colour, a picture or a film. */
export function Backdrop({ value, words, isSlideshow = false, previews, onPick, onChange }: BackdropProps) {
  // The hooks stand above the early return further down, so they run in the same order for each
  // kind of value. Until a file is read, the preview source is worked out from null.
  const read = usePlacedFile(value.fileId);
  const preview = usePosterPreview(previews, backgroundPreviewSource(read?.file ?? null));
  // Not reset when the value changes. The composer needs isColour as well, so it goes when a
  // picture replaces the colour, and is open again if a colour returns while this stays mounted.
  const [isEdited, setIsEdited] = useState(false);
  const isColour = value.kind === 'colour';
  const isFile = value.kind === 'image' || value.kind === 'video';
  // audioBackgroundDisplay works on a slide's cells, so the value is first turned into those of a
  // media slide. Without a read there is no display.
  const display = read && audioBackgroundDisplay(backdropCells(value, { slide_type: 'media' }), read, editorColourName);

  // Has to come before the choice below: a picture whose file isn't read yet has no display, and
  // would get the add button as if no background had been chosen. The title stays out until the
  // file is known.
  if (isFile && (!read || read.isComing)) {
    return (
      <PanelSection title="Background">
        <ArrivingCard
          fileId={value.fileId ?? ''}
          title={read?.file && shownMediaName(read.file.custom_title, read.file.filename)}
        />
      </PanelSection>
    );
  }
  // In a slideshow a film is shown as cover whatever fit it carries, while a picture keeps its
  // own. The edit button is given for a colour alone and opens or closes the composer under the
  // card.
  return (
    <PanelSection title="Background">
      {display ? (
        <BackgroundCard
          display={isSlideshow && display.kind === 'video' ? { ...display, objectFit: 'cover' } : display}
          file={read.file}
          overlay={textOverlayOf(words)}
          areWordsWide={isSlideshow}
          preview={preview}
          onFit={(fit) => onChange({ ...value, fit })}
          onChange={onPick}
          onRemove={() => onChange(BACKGROUND_NONE)}
          {...(isColour && { onEdit: () => setIsEdited(!isEdited) })}
        />
      ) : (
        <AddBackgroundButton onClick={onPick} />
      )}
      {isEdited && isColour && <BackgroundComposer value={value} onChange={onChange} />}
    </PanelSection>
  );
}
