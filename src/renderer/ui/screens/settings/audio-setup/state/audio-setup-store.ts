import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ChannelMap } from '../../../../../../engine/bus/channel-map';
import type { IdentifyToneAnswer } from '../../../../../../engine/bus/identify-tone';
import {
  DEFAULT_OUTPUT_DEVICE,
  type OutputDevice,
  readOutputIdentity,
} from '../../../../../../engine/bus/output-device';
import { resolveRouting } from '../../../../../../engine/bus/routing/resolve-routing';
import { type CountIn, readCountIn } from '../../../../../../shared/settings/count-in';
import { AUDIO_BUFFERING_KEY, readExtraBuffering } from '../../../../../../shared/settings/extra-buffering';
import { type AudioRig, STANDARD_RIG } from '../../../../../../shared/settings/rigs';
import {
  OLD_APP_MONO_KEY,
  readOldAppStereo,
  readSpeakers,
  SPEAKERS_KEY,
} from '../../../../../../shared/settings/speakers';
import { createRendererLog } from '../../../../log/renderer-log';
import type { ShellApi } from '../../../../window/shell-api';
import type { StoredFields } from '../../facts/stored-field';
import { type KeptSettings, keepSettings } from '../../state/keep-settings';
import { type OwnAudio, openOwnAudio } from './own-audio';
import { createRigs } from './rigs';
import { createSpeakerLayoutStore, type SpeakerLayoutStore } from './speaker-layout';

export interface AudioSetupState {
  /** The device that sounds now; null until it and what is stored for it are read. */
  readonly device: OutputDevice | null;
  /** How it is wired, and where everything plays therefore. */
  readonly rig: AudioRig;
  readonly map: ChannelMap;
  /** What counts for every device; absent until it is read. */
  readonly sound: Partial<ComputerSound>;
}

export interface ComputerSound {
  readonly countIn: CountIn;
  readonly speakers: 'stereo' | 'mono';
  readonly extraBuffering: boolean;
  /** Left by an earlier release's switch, and never changed. */
  readonly oldAppStereo: boolean;
}

/** How this computer is plugged in, and where each kind of sound goes on the device that is connected now. */
export interface AudioSetupStore extends StoreApi<AudioSetupState> {
  /** Follows the device until what it answers is called. */
  start(): () => void;
  /** Reads `sound` alone, for whoever shows it without following the device. */
  readSound(): Promise<void>;
  /** How the device that is connected now is plugged in; null where nobody can tell the device. */
  readLayout(): Promise<AudioRig['layout'] | null>;
  changeRig(change: Partial<AudioRig>): Promise<void>;
  /** For `sound`; extra buffering only while no service runs. */
  readonly choose: KeptSettings<ComputerSound>['choose'];
  playTone(output: number, state: { readonly sessionOpen: boolean }): Promise<IdentifyToneAnswer>;
  readonly speakerLayout: SpeakerLayoutStore;
}

export interface AudioSetupPorts {
  readonly api: Pick<ShellApi, 'store' | 'playback' | 'speakerLayout' | 'diagnostics'>;
  /** As the customer knows the application. */
  readonly appName: string;
  readonly openAudio?: typeof openOwnAudio;
}

const FIELDS: StoredFields<ComputerSound> = {
  countIn: { key: 'audio.countIn', read: readCountIn },
  speakers: { key: SPEAKERS_KEY, read: readSpeakers },
  extraBuffering: { key: AUDIO_BUFFERING_KEY, read: readExtraBuffering },
  oldAppStereo: { key: OLD_APP_MONO_KEY, read: readOldAppStereo },
};

export function createAudioSetupStore({ api, appName, openAudio = openOwnAudio }: AudioSetupPorts): AudioSetupStore {
  const { playback } = api;
  const log = createRendererLog(api);
  const speakerLayout = createSpeakerLayoutStore({ api, appName });
  const store = createStore<AudioSetupState>(() => ({
    device: null,
    rig: STANDARD_RIG,
    map: resolveRouting(STANDARD_RIG, DEFAULT_OUTPUT_DEVICE.outputs, false),
    sound: {},
  }));
  const { getState: get, setState: set } = store;
  let audio: OwnAudio | null = null;

  const rigs = createRigs({ api, onChange: () => route() });
  const sound = keepSettings({
    store: api.store,
    fields: FIELDS,
    shown: {
      get: () => get().sound,
      set(changed) {
        set({ sound: changed });
        route();
      },
    },
    onStored,
  });

  function route(device = get().device): void {
    if (!device) return;
    const { sound: chosen } = get();
    const rig = rigs.of(device);
    set({ device, rig, map: resolveRouting(rig, device.outputs, chosen.speakers === 'mono', chosen.oldAppStereo) });
  }

  function onStored(name: keyof ComputerSound): void {
    const { speakers, oldAppStereo = false } = get().sound;
    // Both windows follow; one that doesn't hear of it reads what is stored when the next service starts.
    if (name === 'speakers') {
      playback.setMonoOutput({ enabled: speakers === 'mono', oldAppStereo }).catch(() => undefined);
    }
    if (name === 'countIn') playback.countInChanged().catch(() => undefined);
    if (name === 'extraBuffering' && audio) {
      audio.close();
      audio = open();
    }
  }

  const open = () =>
    openAudio({
      extraBuffering: get().sound.extraBuffering ?? false,
      onDevice(device) {
        route(device);
        void speakerLayout.read();
      },
      log,
    });

  return {
    ...store,
    start() {
      let isShown = true;
      set({ device: null });
      void Promise.all([rigs.load(), sound.load()]).then(() => {
        if (isShown) audio = open();
      });
      return () => {
        isShown = false;
        audio?.close();
        audio = null;
      };
    },
    readSound: sound.load,
    async readLayout() {
      const [device] = await Promise.all([readOutputIdentity(), rigs.load()]);
      return device && rigs.of(device).layout;
    },
    async changeRig(change) {
      const { device } = get();
      if (device) await rigs.change(device, change);
    },
    choose: sound.choose,
    playTone: async (output, state) => (audio ? audio.play(output, state) : 'unavailable'),
    speakerLayout,
  };
}
