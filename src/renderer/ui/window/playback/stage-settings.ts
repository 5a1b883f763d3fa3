import { AUDIO_BUFFERING_KEY, readExtraBuffering } from '../../../../shared/settings/extra-buffering';
import { AUDIO_RIGS_KEY, readStoredRigs, type StoredRigs } from '../../../../shared/settings/rigs';
import {
  OLD_APP_MONO_KEY,
  readSpeakersSetting,
  SPEAKERS_KEY,
  type SpeakersSetting,
} from '../../../../shared/settings/speakers';

/** What this computer's settings say of the controller's stage. */
export interface StageSettings {
  readonly speakers: SpeakersSetting;
  readonly rigs: StoredRigs;
  readonly extraBuffering: boolean;
  /** On a slow computer, the operator's copy of the output stands still. */
  readonly staticPreview: boolean;
}

/** A setting that can't be read is as if it had never been stored: the service must play. */
export async function readStageSettings(get: (key: string) => Promise<unknown>): Promise<StageSettings> {
  const keys = [
    SPEAKERS_KEY,
    OLD_APP_MONO_KEY,
    AUDIO_RIGS_KEY,
    AUDIO_BUFFERING_KEY,
    'performance.staticControllerPreview',
  ];
  const [speakers, oldAppMono, rigs, extraBuffering, staticPreview] = await Promise.all(
    keys.map((key) => get(key).catch(() => undefined)),
  );
  return {
    speakers: readSpeakersSetting(speakers, oldAppMono),
    rigs: readStoredRigs(rigs),
    extraBuffering: readExtraBuffering(extraBuffering),
    staticPreview: Boolean(staticPreview),
  };
}
