/*
 * Chooses a package of service music by theme and toggles, lets the operator hear an example, and
 * hands the selection to the host. The tracks come from the window's shared music store and are
 * filtered by the selection; whether any are left decides if the package can be taken and heard.
 * Only the selection is handed over, not the tracks. Changing it goes through one function, which
 * also asks for the tracks again while none are known.
 */
import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { packagedImage } from '../../../../../../shared/packaged-image';
import { filterItems } from '../../../../../../shared/service-music/package-tracks';
import {
  artworkImage,
  FEATURE_NAME,
  normaliseSelection,
  packageLabel,
  type ServiceMusicSelection,
  THEMES,
  themeHasToggles,
} from '../../../../../../shared/service-music/selection';
import { nonEmptyString } from '../../../../../../shared/values/json';
import { SwitchRow } from '../../../../kit/controls/choices/switch-row';
import { PanelSection } from '../../../../kit/panel/panel';
import { PreviewPoster } from '../../../../kit/preview/preview-poster';
import { useCardPreviews, usePosterPreview } from '../../../../kit/preview/use-card-previews';
import type { PreviewSource } from '../../../../window/previews/card-preview';
import { useShellApi } from '../../../../window/shell-api';
import { Spell, useSpell } from '../../../../window/spelling/spelling';
import type { Track } from '../../facts/music/package-downloads';
import type { PickerHost } from '../../state/host';
import { serviceMusicOf } from '../../state/service-music';
import { usePicker } from '../picker-context';
import { PickerPage, TakeButton } from '../picker-page';

/**
 * The names are the selection's own fields: a switch reads selection[name] and writes the same
 * name back, so a name that isn't a field there would do nothing.
 */
const TOGGLES = [
  { name: 'piano', title: 'Piano only', subtitle: 'Solo piano arrangements' },
  { name: 'christmas', title: 'Christmas', subtitle: 'Seasonal tracks only' },
] as const;

/** Music for before and after the service, by its kind: nobody chooses tracks. */
export function MusicPage({ takeMusic }: { readonly takeMusic: NonNullable<PickerHost['takeMusic']> }) {
  const { host } = usePicker();
  const spell = useSpell();
  const music = serviceMusicOf(useShellApi());
  const tracks = useStore(music.tracks, (state) => state.tracks);
  // Starts from what the host has already, brought into a valid form. That happens once, so the
  // operator's choice isn't overwritten when the host changes later.
  const [selection, setSelection] = useState(() => normaliseSelection(host.serviceMusicSelection));
  useEffect(() => void music.read(), [music]);
  // Empty while the tracks are unknown as well as when none belong to the package. Both disable
  // the take button and show the note in place of the example.
  const members = useMemo(() => filterItems(tracks, selection), [tracks, selection]);
  // Also the key of the example: a selection with another label mounts a new one, which has no
  // source yet.
  const label = packageLabel(selection);
  // The switches of a theme without toggles are disabled rather than hidden, so the page keeps its
  // shape from one theme to the next.
  const hasToggles = themeHasToggles(selection.theme);
  function change(part: Partial<ServiceMusicSelection>): void {
    // The part is laid over the selection before the whole is normalised, so a new theme and the
    // toggles left from the old one are settled together.
    setSelection(normaliseSelection({ ...selection, ...part }));
    // The answer may have been lost as the page was opened.
    void music.read();
  }
  return (
    <PickerPage
      commit={
        <TakeButton
          disabled={members.length === 0}
          ariaLabel={spell(host.addsSlides ? `Add ${label} to playlist` : `Use ${label}`)}
          label={host.addsSlides ? 'Add to playlist' : 'Use this music'}
          choose={() => takeMusic(selection)}
        />
      }
    >
      <div>
        <strong>
          <Spell>{FEATURE_NAME}</Spell>
        </strong>
        <p className="qx-note">
          <Spell>Randomised, continuous instrumental music for before and after the service</Spell>
        </p>
      </div>
      <PanelSection title="Choose a style">
        <div className="qx-pictures" role="radiogroup" aria-label={spell(FEATURE_NAME)}>
          {THEMES.map((theme) => (
            <button
              key={theme}
              type="button"
              role="radio"
              aria-checked={theme === selection.theme}
              onClick={() => change({ theme })}
            >
              <span className="qx-poster">
                <img src={packagedImage(artworkImage({ ...selection, theme }))} alt="" />
              </span>
              <Spell>{packageLabel({ theme })}</Spell>
            </button>
          ))}
        </div>
      </PanelSection>
      <div>
        {TOGGLES.map(({ name, title, subtitle }) => (
          <SwitchRow
            key={name}
            title={title}
            words={subtitle}
            checked={selection[name]}
            disabled={!hasToggles}
            onChange={(checked) => change({ [name]: checked })}
          />
        ))}
      </div>
      <div>
        {members.length === 0 ? (
          <p className="qx-note">
            <Spell>This music list is unavailable right now</Spell>
          </p>
        ) : (
          // Another kind of music ends the example of this one.
          <Example key={label} tracks={members} selection={selection} />
        )}
      </div>
    </PickerPage>
  );
}

/** Any track of the package, another one at each press. */
function Example({
  tracks,
  selection,
}: {
  readonly tracks: readonly Track[];
  readonly selection: ServiceMusicSelection;
}) {
  const spell = useSpell();
  const previews = useCardPreviews('playlists');
  // Null until the first press: a track is dealt only when somebody wants to hear one.
  const [source, setSource] = useState<PreviewSource | null>(null);
  const preview = usePosterPreview(previews, source);
  // Deals a track on each press, independent of the last, so the same one may come up twice
  // running.
  function play() {
    // Math.random() stays below 1, so the index stays in the list: with 40 tracks 0.5 gives 20 and
    // 0.99 gives 39. With no tracks the index is 0, the track is undefined and so is its address.
    const url = tracks[Math.floor(Math.random() * tracks.length)]?.download_url;
    // The track's address goes in as local, with no file id and no endpoint. Without a usable
    // address local is null, which leaves the source with nothing to play.
    const dealt = { fileId: null, local: nonEmptyString(url) ? url : null, endpoint: null };
    // The same object goes into state and to the player, so that the poster can follow what is
    // playing.
    setSource(dealt);
    // Plays dealt and not source: the state changes only with the next render, and source still
    // holds the track from the press before.
    void previews.play(dealt);
  }
  return (
    <>
      <PreviewPoster
        {...preview}
        onPlay={play}
        onPause={previews.stop}
        mediaType="audio"
        title={spell(`an example of ${packageLabel(selection)}`)}
        posterUrl={packagedImage(artworkImage(selection))}
        previewLabel="Example"
        hideTime
      />
      <p className="qx-detail">
        <Spell>The music is randomised each play</Spell>
      </p>
    </>
  );
}
