/*
 * Draws five settings pages: audio setup, levels, songs, keyboard and displays. No page here keeps
 * state or saves a value itself. Apart from audio setup, each lays out groups of rows and hands a
 * row the name of a setting with its words, so reading and writing that setting is left to the
 * row; the colour row on the songs page brings its own name and words. Audio setup passes a store
 * to a panel instead.
 */
import { PAD_PURPOSE_DEFAULT_PERCENT } from '../../../../../../shared/pads/pad-level';
import { FEATURE_NAME } from '../../../../../../shared/service-music/selection';
import {
  CHORD_MODE_OPTIONS,
  LINES_PER_PAGE_OPTIONS,
  MUSICIANS_VIEW_OPTIONS,
  SONG_DOWNLOADS_OPTIONS,
} from '../../../../kit/controls/choices/tab-pills';
import { AudioSetupPanel } from '../../audio-setup/views/audio-setup-panel';
import { useSettings } from '../../state/settings';
import { Page, PageHead, SettingsGroup } from '../page/page';
import { LevelSetting, OwnLevelSetting, PillSetting, SelectSetting, SwitchSetting } from '../page/setting-rows';
import { useHasControl } from '../page/use-setting';
import { StandardColourSetting } from './standard-colour';

/**
 * Builds its own main element instead of using Page, because the panel takes the heading as a prop
 * and decides where it stands. The store comes from the settings context and is not made here, so
 * this component does not own it.
 */
export function AudioSetupPage() {
  const { audioSetup } = useSettings();
  return (
    <main className="qx-settings-page" id="audio-setup">
      <AudioSetupPanel store={audioSetup} head={<PageHead isPlayer title="Audio Setup" />} />
    </main>
  );
}

/**
 * Two kinds of level row stand here. The pad rows also get a `standing` percentage, read from the
 * shared pad defaults by purpose, so a changed default reaches this page without an edit; the
 * vocal and service music rows are given only a name and words.
 */
export function LevelsPage() {
  // One check decides over the whole Vocals group: when it is false, the starting volume goes
  // together with the switch, although only the switch's name is asked about.
  const hasVocals = useHasControl('vocalControlsEnabled');
  return (
    <Page
      id="levels"
      isPlayer
      title="Levels"
      intro="The volume new slides and pads start at. You can still change each one in a playlist, and live during a service."
    >
      {hasVocals && (
        <SettingsGroup title="Vocals">
          <SwitchSetting
            name="vocalControlsEnabled"
            label="Vocal volume controls"
            description="Turn the vocals up or down on songs that have them on their own track. When off, vocals always play at full volume."
          />
          <LevelSetting
            name="defaultVocalLevel"
            label="Starting vocal volume"
            description="For each new playlist slide."
          />
        </SettingsGroup>
      )}
      <SettingsGroup title={FEATURE_NAME}>
        <LevelSetting
          name="defaultServiceMusicLevel"
          label="Service music volume"
          description="For new music before and after the service."
        />
      </SettingsGroup>
      <SettingsGroup
        title="Pads"
        note="A new level is heard at once, on the pads in a service already running, and a new Talk level on a song's own pad too."
      >
        <OwnLevelSetting
          name="talkPadLevel"
          standing={PAD_PURPOSE_DEFAULT_PERCENT.talk}
          label="Talk pads"
          description="Pads you speak over, a song's own pads included."
        />
        <OwnLevelSetting
          name="linkPadLevel"
          standing={PAD_PURPOSE_DEFAULT_PERCENT.link}
          label="Link pads"
          description="Pads that bridge two songs in different keys."
        />
      </SettingsGroup>
    </Page>
  );
}

/**
 * The pill choices are imported from the kit, so a choice is added or renamed there and not on
 * this page. The colour row may draw nothing, in which case the first group holds only the
 * lines-per-page row.
 */
export function SongsPage() {
  return (
    <Page
      id="songs"
      isPlayer
      title="Songs"
      intro="How every song looks, unless you change it for one arrangement in the Song Editor."
    >
      <SettingsGroup title="On the main screen">
        <PillSetting
          name="lyricLinesPerPage"
          options={LINES_PER_PAGE_OPTIONS}
          label="Lyric lines per page"
          description="How many lines of a song the congregation sees at once."
        />
        <StandardColourSetting />
      </SettingsGroup>
      <SettingsGroup
        title="For the musicians on this computer"
        note="Chords only ever show on this computer, never on a second screen."
      >
        <PillSetting
          name="chordMode"
          options={CHORD_MODE_OPTIONS}
          label="Chords"
          description="Above the words, or in a corner panel."
        />
        <PillSetting
          name="musiciansView"
          options={MUSICIANS_VIEW_OPTIONS}
          label="Corner panel"
          description="A page at a time, a page turn with the next page waiting beneath, or a scrolling column."
        />
      </SettingsGroup>
      <SettingsGroup title="Downloads">
        <PillSetting
          name="songDownloads"
          options={SONG_DOWNLOADS_OPTIONS}
          label="Song downloads"
          description="Simple: smaller files and vocal volume control. Full multitrack: larger files and control over every instrument. Any song can still be switched to the full mixer on its own."
        />
      </SettingsGroup>
    </Page>
  );
}

/**
 * `value` is what the setting takes and `label` is only what is read on screen, so a label can be
 * reworded freely while a changed value also concerns whatever acts on the setting. `as const`
 * keeps the values as exact literals instead of plain strings.
 */
const SPACE_BAR_OPTIONS = [
  { value: 'advance', label: 'Advance to next slide' },
  { value: 'pause', label: 'Play / pause' },
  { value: 'nothing', label: 'Do nothing' },
] as const;

/**
 * Shared by the option and by the description that tells people to choose it, so the quoted words
 * always match the entry in the list.
 */
const NAVIGATE = 'Previous / next slide';
const ARROW_OPTIONS = [
  { value: 'volume', label: 'Adjust volume' },
  { value: 'navigate', label: NAVIGATE },
] as const;

/**
 * Up and down share one setting, so they cannot be given unrelated tasks. The right arrow has no
 * row; its fixed role is only mentioned under the space bar.
 */
export function KeyboardPage() {
  return (
    <Page
      id="keyboard"
      isPlayer
      title="Keyboard & Remotes"
      intro="What your keyboard and presentation remote do while a playlist is playing."
    >
      <SettingsGroup title="Keys during playback">
        <SelectSetting
          name="spaceBarBehaviour"
          options={SPACE_BAR_OPTIONS}
          label="Space bar"
          description="The right arrow always moves to the next slide, whatever you choose here."
        />
        <SelectSetting
          name="upDownArrowBehaviour"
          options={ARROW_OPTIONS}
          label="Up and down arrows"
          description={`Some presentation remotes use these buttons to move between slides. If your remote changes the volume instead, choose "${NAVIGATE}".`}
        />
      </SettingsGroup>
    </Page>
  );
}

/**
 * The descriptions promise when each switch takes effect: the still preview and the windowed
 * presentation from the next playlist, the separate window at once, by restarting a playing one.
 * Nothing here enforces that, so a change in that timing needs new words here too.
 */
export function DisplaysPage() {
  return (
    <Page
      id="displays"
      isPlayer
      title="Displays"
      intro="How the presentation reaches your projector or second screen. Most churches never need to change these."
    >
      <SettingsGroup title="This screen">
        <SwitchSetting
          name="staticControllerPreview"
          label="Still preview on this screen"
          description="With a projector or second screen, show a still picture here instead of live video. The projector still plays the video. Can make playback smoother on slower computers. From the next playlist you play."
        />
      </SettingsGroup>
      <SettingsGroup title="If something isn't working">
        <SwitchSetting
          name="forceDualOutput"
          label="Always use a separate presentation window"
          description="Normally, if this window is on the presentation screen when you press play, everything stays in one window so the presentation can't cover your controls. Turn this on only if that goes wrong for your setup. A playing playlist restarts so the change takes effect, and the current slide starts again."
        />
        <SwitchSetting
          name="windowedOutput"
          label="Windowed presentation"
          description="Turn this on only if another presentation app's window won't come to the front when you switch apps (for example FreeShow or OpenLP). The presentation then leaves macOS full screen, so other windows and pop-ups can appear over it, and full-screen apps such as Keynote can hide it until you switch back. From the next playlist you play."
        />
      </SettingsGroup>
    </Page>
  );
}
