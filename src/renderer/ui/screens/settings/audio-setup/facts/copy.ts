/*
 * Holds the words that the audio setup puts on screen: titles and captions of the layouts, names
 * of the send groups, menu labels, help texts and two questions to confirm. Fixed texts are
 * constants; those that depend on outputs or on the app's name are small functions that build a
 * string or a prompt from their arguments and keep no state. The order of the layouts and of the
 * send groups is data too, since lists built from them keep it.
 */
import type { CountIn } from '../../../../../../shared/settings/count-in';
import type { AudioRig } from '../../../../../../shared/settings/rigs';
import type { ConfirmPrompt } from '../../../../window/tools/question';
import type { OutputChoice } from './choices';

/**
 * Taken from the rig's own type, so a new layout there won't compile until LAYOUT_SHORT has words
 * for it. LAYOUTS is checked less strictly: an entry with an unknown layout is refused, but a
 * layout left out is not.
 */
type Layout = AudioRig['layout'];

/** How the computer is plugged in, in the order that the setup offers. */
export const LAYOUTS = [
  {
    layout: 'standard',
    icon: 'volume-high',
    title: 'Straight to the speakers or sound desk',
    caption: 'One cable. Everyone hears the same mix, without a click.',
  },
  {
    layout: 'split',
    icon: 'code-branch',
    title: 'One cable, split in two',
    caption: "Left side to the speakers, right side to the band's in-ears. No extra equipment.",
  },
  {
    layout: 'interface',
    icon: 'sliders',
    title: 'Through an audio interface',
    caption: 'A box with several outputs, so the speakers, the band and the sound desk each get their own.',
  },
] as const satisfies readonly { layout: Layout; icon: string; title: string; caption: string }[];

/** The same in two words. */
export const LAYOUT_SHORT: Readonly<Record<Layout, string>> = {
  standard: 'Speakers only',
  split: 'Split cable',
  interface: 'Audio interface',
};

/**
 * A new CountIn value needs its title here before this compiles.
 */
export const COUNT_IN_TITLE: Readonly<Record<CountIn, string>> = { off: 'Off', oneBar: '1 bar', twoBars: '2 bars' };

/** The parts of a multitrack song that can each go to the sound desk, in the mixer's order. The click has outputs of its own. */
export const SEND_GROUPS = [
  { id: 'drums', title: 'Drums' },
  { id: 'bass', title: 'Bass' },
  { id: 'acoustic', title: 'Acoustic guitar' },
  { id: 'electric', title: 'Electric guitar' },
  { id: 'piano', title: 'Piano' },
  { id: 'keyboard', title: 'Keyboard' },
  { id: 'pads', title: 'Pads' },
  { id: 'other', title: 'Other' },
  { id: 'vocals', title: 'Vocal parts' },
] as const;

/**
 * The "3 or more" in interfaceNeedsOutputs repeats the threshold in offersInterface, so the two
 * have to change together.
 */
export const AUDIO_SETUP_COPY = {
  unknownDevice:
    "Your computer is not reporting which output device is in use, so there is nothing to choose here. All audio plays on the computer's default output.",
  waitsForPlaylistEnd: 'These choices take full effect when the playlist ends.',
  pauseToChangeOutputs: 'Pause playback to change where sound goes.',
  toneHelp: 'Press Test and listen: the tone plays only on that output.',
  toneOutsideService: 'Test tones can be played when no playlist is open, so they never reach a service.',
  interfaceNeedsOutputs: 'An audio interface needs 3 or more outputs. Plug it in and it can be chosen here.',
  noClickNoCountIn: 'With no click, songs start straight away, without a count-in.',
  vocalsQuestion: 'Do your vocals go to their own channel on the sound desk?',
  vocalsExplainer:
    'Some songs come with the vocals recorded separately. Until you answer, they play as they always have: the backing on the left and the vocals on the right.',
  routingOptional:
    'Optional. Each part of a multitrack song can have any output, 1 and 2 included, and then plays only there.',
} as const;

/** An output choice in a menu. */
export function choiceLabel(choice: OutputChoice): string {
  // An empty choice has no first output and gives "Not used", [3] gives "Output 3 (one desk
  // channel)" and [3, 4] gives "Outputs 3 and 4 (a pair)". Outputs after the second would not be
  // named.
  const [first, second] = choice;
  if (first === undefined) return 'Not used';
  return second === undefined ? `Output ${first} (one desk channel)` : `Outputs ${first} and ${second} (a pair)`;
}

/** The same inside a sentence. */
export const outputsPhrase = ([first, second]: OutputChoice): string =>
  second === undefined ? `output ${first}` : `outputs ${first} and ${second}`;

/**
 * Needs at least one output, because outputsPhrase has no words for an empty choice. A main of [1,
 * 2] ends the sentence with "outputs 1 and 2, chosen in step 1."
 */
export const routingScope = (main: OutputChoice): string =>
  `Only multitrack songs are routed here. Videos, pads, pre-service music and your own media play on ${outputsPhrase(main)}, chosen in step 1.`;

/**
 * Takes one number and not a choice, because a tone plays on a single output.
 */
export const toneUnavailable = (output: number): string => `Output ${output} isn't available on this device right now.`;

/** Before the computer's own setup of the device is replaced. */
export const allOutputsQuestion = (app: string, outputs: number, keepsOld: boolean): ConfirmPrompt => ({
  title: `Use all ${outputs} outputs?`,
  message: `${app} names each of the device's outputs by its number, 1 to ${outputs}, then restarts to use them.${
    keepsOld ? ` ${app} keeps the old setup, so you can put it back here.` : ''
  }`,
  warning: `This changes the device's speaker setup for your whole Mac, not just ${app}. Apps that play surround sound will play in stereo on outputs 1 and 2 instead.`,
  confirmText: 'Use all outputs',
  destructive: false,
});

/**
 * Undoes what allOutputsQuestion asks for, whose message promises this way back only when keepsOld
 * is true.
 */
export const putBackQuestion = (app: string): ConfirmPrompt => ({
  title: 'Put back the old speaker setup?',
  message: `This device goes back to the speaker setup it had before, and ${app} may then see fewer of its outputs.`,
  confirmText: 'Put it back',
  destructive: false,
});
