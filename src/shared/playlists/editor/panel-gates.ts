import { isStaticSlide } from '../../slides/pad-key/stored-slide-key';
import type { SlideRow } from './slide-row';

/** What the brand and this computer's settings let the editor show. */
export interface EditorFlags {
  readonly keyTempoPillsEnabled: boolean;
  readonly splitTrackMixerEnabled: boolean;
  readonly vocalControlsEnabled: boolean;
}

/** Parts of a slide's settings that only some slides have. One that is hidden must not be saved from its field. */
export interface PanelGates {
  readonly keyTempoVisible: boolean;
  readonly frameDurationVisible: boolean;
}

export const gatesForSlide = (row: SlideRow, { keyTempoPillsEnabled }: EditorFlags): PanelGates => ({
  keyTempoVisible: keyTempoPillsEnabled && row.music_key !== null && row.catalogue_song,
  frameDurationVisible: isStaticSlide(row),
});
