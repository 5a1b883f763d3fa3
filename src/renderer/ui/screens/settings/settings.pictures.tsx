/*
 * Builds the pictures of the settings window: a name for each scene, and a function that sets the
 * scene up when it is called. `on` does the work. It lays a scene's own answers and shell state
 * over the shared ones, makes a new test bridge and shell store, and puts one page into the whole
 * window. Where a scene has an `act`, it runs on the drawn page with the same bridge, to scroll,
 * type, press or push an event. The helpers in between find elements by their visible words, so a
 * changed heading or button label has to be changed here too.
 */
import type { OutputDevice } from '../../../../engine/bus/output-device';
import type { SpeakerLayoutReading } from '../../../../shared/ipc/shell';
import { type AudioRig, STANDARD_RIG } from '../../../../shared/settings/rigs';
import { AppRoot } from '../../frame/app-root';
import type { Picture, Pictures } from '../../pictures/picture';
import { type Answers, createTestBridge, type TestBridge } from '../../testing/test-bridge';
import { stageFacts } from '../../window/playback/stage-facts';
import { createShellStore, type ShellStart } from '../../window/state/shell-store';
import type { SectionName } from './facts/sections';
import { HARBOUR_DESK } from './testing/own-audio';
import { playRow } from './testing/play-row';
import { SettingsPage } from './testing/settings-page';

const customer = { id: '1', email: 'miriam@example.org', name: 'Miriam', initial: 'M', countryCode: 'GB' };

/**
 * Laid over the standard rig, so a field that isn't named here keeps its standard value. `sends`
 * is replaced as a whole, which is why drums, bass and keyboard are all given.
 */
const RIG: AudioRig = {
  ...STANDARD_RIG,
  layout: 'interface',
  monitorLevel: 70,
  sends: { drums: 5, bass: 5, keyboard: 7 },
};

/**
 * Decimal gigabytes. The total below is the sum of its parts: 16.2 + 2.2 + 5.1 + 1.1 = 24.6 GB,
 * and the 4.2 MB of the database make it 24.6042.
 */
const GB = 1e9;
/**
 * Keyed as in the settings file. A key that isn't listed answers undefined, which reads as never
 * stored.
 */
const stored: Readonly<Record<string, unknown>> = {
  'audio.rigs': { harbour: { name: HARBOUR_DESK.name, rig: RIG } },
  'audio.monoOutput': false,
  'audio.talkPadLevel': 40,
  'lyrics.chordMode': 'corner',
  'lyrics.musiciansView': 'pageTurn',
  'songs.standardBackgroundColor': '#7c9cb4',
  'ccli.licenseNumber': '1234567',
};

/**
 * Shared by the scenes, one function for a channel. A scene that names a channel replaces its
 * whole function, not a part of what it answers.
 */
const answers: Answers = {
  'store:get': (key) => stored[key],
  'store:set': () => undefined,
  'speaker-layout:get': () => null,
  'settings:get-app-version': () => '3.1.0',
  'settings:get-storage-stats': () => ({
    library: 16.2 * GB,
    subscription: 2.2 * GB,
    stock: 5.1 * GB,
    cache: 1.1 * GB,
    database: 4.2e6,
    total: 24.6042 * GB,
  }),
  'settings:redownload-status': () => ({
    running: true,
    total: 240,
    started: 37,
    refreshed: 36,
    stoppedAt: null,
    stopReason: null,
    finished: false,
  }),
};

const LONG = 'Mission report — Spring on the coast, the long version with subtitles';
/**
 * Newest first. The rows take in a position of 0 as well as one of null, which are drawn
 * differently.
 */
const plays: readonly (readonly [
  time: string,
  title: string,
  event: string,
  milestone: string | null,
  position: number | null,
  status: 'pending' | 'sent' | 'rejected',
])[] = [
  ['11:42:07', 'Be Thou My Vision', 'playback_ended', 'percent_100', 228, 'pending'],
  ['11:40:12', 'Be Thou My Vision', 'playback_progress', 'percent_50', 114, 'pending'],
  ['11:38:49', 'Be Thou My Vision', 'playback_progress', 'time_30', 30, 'sent'],
  ['11:38:19', 'Be Thou My Vision', 'playback_started', null, 0, 'sent'],
  ['11:31:54', LONG, 'playback_ended', 'percent_75', 285, 'rejected'],
  ['11:27:39', LONG, 'playback_progress', 'time_30', 30, 'sent'],
  ['11:02:33', 'Lanterns on the Hill', 'playback_ended', 'percent_100', 242, 'sent'],
  ['10:57:58', 'Call to worship', 'playback_started', null, null, 'sent'],
];

/**
 * A row has no status of its own; it follows from two columns. 'sent' becomes sent_at 1 and
 * rejected 0, 'rejected' becomes null and 1, 'pending' becomes null and 0. The id is the place in
 * the list, so the newest row has id 0.
 */
const log = plays.map(([time, title, event, milestone, position, status], id) =>
  playRow({
    id,
    event_timestamp: `2026-09-21T${time}`,
    product_title: title,
    event,
    milestone,
    position,
    sent_at: status === 'sent' ? 1 : null,
    rejected: status === 'rejected' ? 1 : 0,
  }),
);

interface Scene {
  readonly device?: OutputDevice;
  readonly answers?: Answers;
  /**
   * Spread last over the signed-in start, so `{ customer: null }` takes the customer away and
   * leaves the rest as it was.
   */
  readonly shell?: ShellStart;
  /**
   * Says that the service runs. That a song plays is a separate fact in `stageFacts`, which
   * 'audio-setup-held' sets itself.
   */
  readonly isPlaying?: boolean;
  /**
   * Gets the bridge too, so that a scene can push events from the main process after it has
   * pressed something.
   */
  readonly act?: (page: HTMLElement, bridge: TestBridge) => void | Promise<void>;
}

/** The whole window, with one page in it. */
function on(page: SectionName, scene: Scene = {}): Picture {
  const { device = HARBOUR_DESK, act, isPlaying = false } = scene;
  const bridge = createTestBridge({ answers: { ...answers, ...scene.answers } });
  const store = createShellStore({ view: 'settings', sessionSignedIn: true, customer, ...scene.shell });
  store.getState().setServiceRunning(isPlaying);
  const settings = () => <SettingsPage page={page} device={device} />;
  // `act` is left out altogether where the scene has none, rather than being there as undefined.
  return {
    view: <AppRoot screens={{ settings }} api={bridge.api} store={store} />,
    ...(act && { act: (drawn) => act(drawn, bridge) }),
  };
}

/**
 * Replaces the whole 'store:get' answer, so the other keys must still be looked up in `stored`.
 * The given fields lie over RIG: with drums sent to 4, the layout and the monitor level stay as
 * they are there.
 */
const withRig = (rig: Partial<AudioRig>): Answers => ({
  'store:get': (key) => (key === 'audio.rigs' ? { harbour: { name: '', rig: { ...RIG, ...rig } } } : stored[key]),
});

const reading: SpeakerLayoutReading = {
  uid: 'harbour',
  name: HARBOUR_DESK.name,
  outputs: 16,
  labels: null,
  display: false,
  hasLayout: true,
  saved: true,
};

/**
 * Takes the words first and the page later, so the result can stand as an `act`. The first heading
 * that contains the words is used; without one nothing moves.
 */
const scrollTo = (words: string) => (page: HTMLElement) =>
  [...page.querySelectorAll('h3')].find(({ textContent }) => textContent?.includes(words))?.scrollIntoView();

/**
 * Compares the whole label: 'Send' must not find 'Send Diagnostics', which is also on the page.
 * Where no button matches, nothing is pressed.
 */
const press = (page: HTMLElement, words: string) =>
  [...page.querySelectorAll('button')].find(({ textContent }) => textContent === words)?.click();

const WRITTEN =
  'The projector went black for a moment when the second song started. The sound carried on. We had just moved the window to the other screen.';

/** As a person types: the framework listens to the field's own event. */
function type(field: Element | null, text: string): void {
  if (!(field instanceof HTMLTextAreaElement || field instanceof HTMLInputElement)) return;
  // The setter comes from the prototype because a framework may have put its own `value` on the
  // element to keep track of changes. Set through that one, the text could count as known already
  // and the event be passed over.
  const proto = Object.getPrototypeOf(field);
  Object.getOwnPropertyDescriptor(proto, 'value')?.set?.call(field, text);
  // It has to bubble, or a listener higher up in the page would not hear it.
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

async function write(page: HTMLElement): Promise<void> {
  press(page, 'Send Diagnostics');
  // The dialog needs a moment to be drawn. Without the wait there may be no textarea yet, and
  // `type` would return without a word written.
  await new Promise((resolve) => setTimeout(resolve, 50));
  type(page.querySelector('textarea'), WRITTEN);
}

export default {
  account: () => on('account'),
  'account-signed-out': () => on('account', { shell: { customer: null } }),
  'audio-setup': () => on('audio-setup'),
  'audio-setup-sound-desk': () =>
    on('audio-setup', {
      answers: withRig({ sends: { drums: 4, bass: 5, keyboard: 7 } }),
      act: scrollTo("Singers' vocals"),
    }),
  'audio-setup-standard': () => on('audio-setup', { device: { id: 'laptop', name: '', outputs: 2 }, isPlaying: true }),
  'audio-setup-held': () =>
    on('audio-setup', { isPlaying: true, act: () => stageFacts.setState({ songPlaying: true }) }),
  'audio-setup-unknown': () => on('audio-setup', { device: { id: 'default', name: '', outputs: 2 } }),
  'audio-setup-hidden-outputs': () => on('audio-setup', { answers: { 'speaker-layout:get': () => reading } }),
  levels: () => on('levels'),
  songs: () => on('songs'),
  keyboard: () => on('keyboard'),
  displays: () => on('displays'),
  ccli: () => on('ccli'),
  playback: () => on('playback', { answers: { 'playback:get-log': () => log } }),
  'playback-none': () => on('playback', { answers: { 'playback:get-log': () => [] } }),
  storage: () => on('storage'),
  help: () => on('help'),
  privacy: () => on('privacy'),
  diagnostics: () =>
    on('help', {
      async act(page) {
        await write(page);
        type(page.querySelector('[type="email"]'), 'miriam@work');
        const email = page.querySelector<HTMLElement>('[type="email"]');
        // An address is called wrong once its field is left. A field without focus fires no blur,
        // so it is given focus first.
        email?.focus();
        email?.blur();
      },
    }),
  'diagnostics-sending': () =>
    on('help', {
      async act(page, bridge) {
        await write(page);
        // Send is disabled until the message has arrived in the form, and a click on a disabled
        // button does nothing.
        await new Promise((resolve) => setTimeout(resolve, 50));
        press(page, 'Send');
        // Pushed after the press, as sending is what starts to listen for progress. 2,621,440 of
        // 5,000,000 bytes is drawn as 52 percent.
        bridge.push('diag:upload-progress', {
          phase: 'uploading',
          bytesSent: 2_621_440,
          bytesTotal: 5_000_000,
          progressId: '1',
        });
      },
    }),
} satisfies Pictures;
