/*
 * Sections of the slide panel for a colour fill, the backdrop of a sound, the sound under a slide
 * and the words over it. Each takes the open slide from its context. Volume and words go through
 * that slide's change, fills and backdrops through forms.setBackdrop, and the choice of another
 * file through the doors.
 */
import { slideDisplayTitle } from '../../../../../../shared/playlists/editor/slide-title';
import { fillWithoutWords } from '../../../../../../shared/slides/look/background-value';
import { BackgroundActions } from '../../../../kit/background/background-actions';
import { BackgroundComposer } from '../../../../kit/background/background-composer';
import { keyAndLengthBadges } from '../../../../kit/file-card/file-badges';
import { FileCard } from '../../../../kit/file-card/file-card';
import { LevelField, VOLUME_ICONS } from '../../../../kit/panel/level-field';
import { PanelSection } from '../../../../kit/panel/panel';
import { NO_WORDS, TextOverlayFields } from '../../../../kit/words/text-overlay-fields';
import { useSpell } from '../../../../window/spelling/spelling';
import { usePlaylistsStore } from '../../../playlists/editor';
import { slideFill, soundBackdrop } from '../../facts/backdrop';
import { useSlideStore } from '../../state/slide-store';
import { Backdrop } from '../backdrop';
import { useOpenSlide } from './open-slide';

/** A colour slide's own fill. */
export function SlideFill() {
  const { row, form } = useOpenSlide();
  const { forms } = useSlideStore();
  // A row with a group counts as part of a slideshow. slideFill and the composer have to be given
  // the same answer, or the value would be worked out for one case and edited for the other.
  const inSlideshow = row.group_id !== null;
  return (
    <PanelSection title="Background colour">
      <BackgroundComposer
        value={slideFill(form, inSlideshow)}
        inSlideshow={inSlideshow}
        hasText={form.text_content !== ''}
        onChange={(fill) => forms.setBackdrop(row, fill)}
      />
    </PanelSection>
  );
}

/** What the room sees while a sound plays. */
export function SoundBackdrop() {
  const { row, form, previews } = useOpenSlide();
  const { forms, doors } = useSlideStore();
  // Made from the form, not the row, so a backdrop that is typed but not yet stored is what the
  // door gets, the same one that is on screen.
  const value = soundBackdrop(form);
  return (
    <Backdrop
      value={value}
      words={form}
      previews={previews}
      onPick={() => doors.changeBackdrop(row, value)}
      onChange={(changed) => forms.setBackdrop(row, changed)}
    />
  );
}

/** The sound of a slide that is led by what is seen. */
export function SlideAudio() {
  const { row, form, change } = useOpenSlide();
  const { doors } = useSlideStore();
  const { removeAudioFromSlide } = usePlaylistsStore();
  const spell = useSpell();
  // The variant's title goes before the stock label. With neither, the badge is left out
  // altogether and the length stands without it.
  const subtitle = row.variant_title ?? (row.stock ? spell('Stock media') : null);
  // The form holds the volume as a percentage, so it goes into the field unscaled; EnginePoster is
  // where it is divided by 100.
  return (
    <PanelSection title="Audio">
      <FileCard
        fileId={row.file_id ?? ''}
        title={slideDisplayTitle(row)}
        badges={[...(subtitle ? [{ value: subtitle }] : []), ...keyAndLengthBadges(null, 0, row.duration_seconds)]}
      >
        <BackgroundActions onChange={() => doors.changeAudio(row)} onRemove={() => void removeAudioFromSlide(row.id)} />
        <LevelField
          label="Volume"
          icons={VOLUME_ICONS}
          percent={form.volume}
          onChange={(volume) => change({ volume })}
        />
      </FileCard>
    </PanelSection>
  );
}

/**
 * The words over a slide. Removing them can take two edits, as the fill of a background slide may
 * have to change once no words stand on it.
 */
export function SlideText() {
  const { row, form, change } = useOpenSlide();
  const { forms } = useSlideStore();

  function remove() {
    // form belongs to this render and still has the old words after this call, so the fill below
    // is worked out from the slide as it looked with them.
    change(NO_WORDS);
    const inSlideshow = row.group_id !== null;
    // Stays falsy in two cases, and the backdrop is then left alone: the slide is of another type,
    // or fillWithoutWords gives nothing to put in its place.
    const fill = row.slide_type === 'background' && fillWithoutWords(slideFill(form, inSlideshow), inSlideshow);
    if (fill) forms.setBackdrop(row, fill);
  }

  return <TextOverlayFields value={form} onChange={change} onRemove={remove} />;
}
