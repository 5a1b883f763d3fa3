/*
 * Turns a resolved channel map into sentences about what of the rig can't play and where to change
 * it. problemsOf gathers them in a fixed order: the click, the main, the songs' main mix, then the
 * sends. The tables below it are typed by the routing's own reasons, so a new reason there needs
 * its words here to compile. READY has the sentence for each layout when nothing is off.
 */
import type { ChannelMap, MonitorSuppression, SendDrop } from '../../../../../../engine/bus/channel-map';
import type { AudioRig } from '../../../../../../shared/settings/rigs';
import { offersInterface } from './choices';
import { outputsPhrase, SEND_GROUPS } from './copy';

type Layout = AudioRig['layout'];

/** What to say of a setup in which nothing is off. */
export const READY: Readonly<Record<Layout, string>> = {
  standard: 'All audio plays on the main output, without a click.',
  split: 'The click plays on the right channel, for the band only.',
  interface: "The click plays on the band's outputs only.",
};

/** What of the rig can't be played as it is stored, each with the place to put it right. */
export function problemsOf(map: ChannelMap, layout: Layout, outputs: number): readonly string[] {
  // Returned alone: with too few outputs for the layout, advice on single outputs would not help.
  if (layout === 'interface' && !offersInterface(outputs)) {
    return [
      'This device has too few outputs to be the audio interface. Plug the interface in, or choose another setup in step 1.',
    ];
  }
  const click = clickProblem(map, layout);
  return [
    ...(click ? [`The click is off because ${click}`] : []),
    ...(map.mainUnreachable
      ? [
          "Everything plays on outputs 1 and 2 because this device doesn't have the outputs chosen for everything else. Choose others in step 1.",
        ]
      : []),
    ...(map.songMainUnreachable
      ? [
          "Songs play with everything else because this device doesn't have the outputs chosen for the songs' main mix. Choose others under Multitrack songs on the sound desk.",
        ]
      : []),
    ...SEND_GROUPS.flatMap(({ id, title }) => {
      // A group that plays or was never sent has no entry here, and its empty array vanishes in
      // flatMap.
      const drop = map.droppedSends[id];
      return drop ? [`${title} isn't sent: ${SEND_DROPS[drop]} Choose another output for it.`] : [];
    }),
  ];
}

const SEND_DROPS: Readonly<Record<SendDrop, string>> = {
  unreachable: "this device doesn't have that output.",
  overlapsMonitor: 'its output carries the click.',
};

function clickProblem({ main, monitor, monitorSuppressed }: ChannelMap, layout: Layout): string | null {
  // Comes before the table, whose advice points to step 2; a split cable is put right in step 1,
  // whatever the reason.
  if (monitorSuppressed && layout === 'split') {
    return 'this device has only one output. Choose another setup in step 1.';
  }
  if (monitorSuppressed) return SUPPRESSIONS[monitorSuppressed](main);
  // Reached only when the click isn't suppressed, so a missing monitor on an interface means that
  // none was chosen. The other layouts report nothing here.
  return layout === 'interface' && !monitor
    ? "no outputs are chosen for the band's in-ears. Choose them in step 2."
    : null;
}

const SUPPRESSIONS: Readonly<Record<MonitorSuppression, (main: readonly number[]) => string>> = {
  unreachable: () => "this device doesn't have the outputs chosen for the band's in-ears. Choose others in step 2.",
  // Names the main's outputs, not the click's: with main [1, 2] and monitor [2, 3] it begins
  // "outputs 1 and 2 carry", and with main [1] "output 1 carries".
  overlapsMain: (main) =>
    `${outputsPhrase(main)} ${main.length > 1 ? 'carry' : 'carries'} what the congregation hears. Choose others for the band's in-ears in step 2.`,
  overlapsBand: () => "its outputs carry the band. Choose others for the band's in-ears in step 2.",
};
