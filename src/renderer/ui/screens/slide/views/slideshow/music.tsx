/*
 * Shows the audio under a slideshow, or a button to add some when there is none. `Music` picks
 * between the two, and `Bed` draws the card for what is chosen, with its title, volume and
 * download progress. Choosing and removing go through `slideshows`, while the volume goes through
 * the form's `change`. Progress is read from the service music store and applies only when the
 * settings have a pool.
 */
import { useStore } from 'zustand';
import { packageBed, trackBed } from '../../../../../../shared/playlists/editor/slideshow-card';
import {
  playsServiceMusic,
  poolOf,
  slideshowHasBed,
  slideshowHasVisual,
} from '../../../../../../shared/slides/slideshow/healed-settings';
import { round } from '../../../../../../shared/values/rounding';
import { BackgroundActions } from '../../../../kit/background/background-actions';
import { Icon } from '../../../../kit/controls/icon';
import { ReadablePicture } from '../../../../kit/faces/readable-picture';
import { Words } from '../../../../kit/faces/words';
import { LevelField, VOLUME_ICONS } from '../../../../kit/panel/level-field';
import { PanelSection, SettingsActionButton } from '../../../../kit/panel/panel';
import { ProgressBar } from '../../../../kit/progress-bar';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import { usePlacedFile } from '../../../playlists/placed-files';
import { serviceMusic } from '../../../playlists/service-music';
import { useSlideStore } from '../../state/slide-store';
import { useOpenSlideshow } from './open-slideshow';

/** What is heard under a slideshow: a track, or a package of music. */
export function Music() {
  const { row, settings } = useOpenSlideshow();
  const { slideshows } = useSlideStore();
  return (
    <PanelSection title="Audio">
      {slideshowHasBed(settings) ? (
        <Bed />
      ) : (
        <SettingsActionButton icon="music" onClick={() => slideshows.pickMusic(row)}>
          <Spell>Add audio</Spell>
        </SettingsActionButton>
      )}
    </PanelSection>
  );
}

function Bed() {
  const { row, settings, isEntry, form, change } = useOpenSlideshow();
  const { slideshows } = useSlideStore();
  const spell = useSpell();
  const pool = poolOf(settings);
  const read = usePlacedFile(settings.background.audio.file_id);
  // Null means there is nothing to report: no pool, or no facts yet. The checks below compare with
  // null, so a download at 0% still shows its progress.
  const percent = useStore(serviceMusic, ({ facts }) => (pool && facts ? facts.percentOf(pool) : null));
  // Nothing is drawn until the file lookup gives a result. The return must stay below the hooks,
  // or their order would change between renders.
  if (!read) return null;
  // A package keeps its own title and picture, but its subtitle is replaced, as the later key wins
  // over the spread. A single track takes all three from its file.
  const { title, subtitle, pictureUrl } = playsServiceMusic(settings)
    ? { ...packageBed(pool), subtitle: { copy: 'Randomised instrumental music' } }
    : trackBed(read);
  const { bed } = form;
  // Without it nothing would be left of the slide.
  const isAlone = isEntry && !slideshowHasVisual(settings);
  // The form holds the volume from 0 to 1 and the field shows percent. Rounding hides
  // floating-point residue: 0.29 * 100 is 28.999999999999996 and shows as 29. On the way back
  // `bed` is spread first, so only its volume changes.
  return (
    <article className="qx-card">
      <div className="qx-file-info">
        <span className="qx-item-thumb compact">
          <ReadablePicture sources={[pictureUrl]} otherwise={<Icon name="music" />} />
        </span>
        <div className="qx-row-words">
          <div className="qx-line">
            <Words of={title} />
          </div>
          <div className="qx-detail qx-line">
            {subtitle && <Words of={subtitle} />}
            {percent !== null && ` · ${spell('Downloading')} ${percent}%`}
          </div>
        </div>
      </div>
      <BackgroundActions
        onChange={() => slideshows.pickMusic(row)}
        {...(!isAlone && { onRemove: () => void slideshows.removeMusic(row) })}
      />
      <LevelField
        label="Volume"
        icons={VOLUME_ICONS}
        percent={round(bed.volume * 100, 0)}
        onChange={(level) => change({ bed: { ...bed, volume: level / 100 } })}
      />
      {percent !== null && <ProgressBar percent={percent} label={spell('Downloading')} />}
    </article>
  );
}
