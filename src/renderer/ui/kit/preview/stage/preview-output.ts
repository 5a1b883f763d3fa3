import {
  landingWidth,
  type MainLanding,
  type MainOutput,
  mainLanding,
  placement,
} from '../../../../../engine/bus/channel-map';
import { landMain } from '../../../../../engine/bus/land-main';
import { openFirstOutputs, outputsOf, readOutputDevice } from '../../../../../engine/bus/output-device';
import { resolveRouting } from '../../../../../engine/bus/routing/resolve-routing';
import { createSplitTrackGraph, type SplitTrackGraph } from '../../../../../engine/bus/split-track-graph';
import { systemSound } from '../../../../../engine/bus/system-sound';
import { createWindowOutputs } from '../../../../../engine/bus/window-outputs';
import { STANDARD_RIG } from '../../../../../shared/settings/rigs';
import { readStageSettings } from '../../../window/playback/stage-settings';

/** Where a preview sounds: on the main outputs of the device's rig, as all else that is no song. */
export interface PreviewOutput {
  readonly placement: MainOutput;
  /** Null while the main is on the device's first outputs. */
  readonly landing: MainLanding | null;
  /** How many outputs the device has, as far as the system tells. */
  readonly deviceOutputs: number;
  /** The placement where the landing can't be reached. */
  readonly unlanded: MainOutput;
  /** The browser's name for the device's first two outputs; empty where they are all of it. */
  readonly sinkId: string;
}

/** No graph is there yet. */
const NO_GRAPH = { destination: { maxChannelCount: 0 } };

export async function readPreviewOutput(
  getSetting: (key: string) => Promise<unknown>,
  splitTrack: boolean,
): Promise<PreviewOutput> {
  const [{ speakers, rigs }, device] = await Promise.all([readStageSettings(getSetting), readOutputDevice(NO_GRAPH)]);
  const pair = device.outputs > 2 ? await openFirstOutputs(2, systemSound, navigator.mediaDevices) : undefined;
  const { mono, oldAppStereo } = speakers;
  const rig = rigs[device.id]?.rig ?? STANDARD_RIG;
  const routed = resolveRouting(rig, Math.max(2, ...rig.main), mono, oldAppStereo);
  return {
    placement: placement(routed, splitTrack),
    landing: mainLanding(routed),
    deviceOutputs: device.outputs,
    unlanded: placement(resolveRouting(rig, 2, mono, oldAppStereo), splitTrack),
    sinkId: pair?.deviceId ?? '',
  };
}

/** Such a preview needs no graph: it sounds as it was recorded. */
export const isAsRecorded = ({ placement, landing }: PreviewOutput): boolean => placement === 'stereo' && !landing;

/** Holds its elements weakly: one that is dropped takes its graph with it. */
const routes = new WeakMap<HTMLMediaElement, Route>();

interface Route {
  readonly graph: SplitTrackGraph;
  close(): void;
}

/** The levels of a routed preview's two channels, 0 to 1; a preview that plays as recorded keeps its own. */
export function setPreviewLevels(element: HTMLMediaElement | null, left: number, right: number): boolean {
  const route = element && routes.get(element);
  route?.graph.setLevels(left, right);
  return Boolean(route);
}

/**
 * Takes an element's sound to its output, once: an element can't be given to a second graph, so the first one stands until the
 * element has left the page. A failure leaves the element as it is: the picture plays on.
 */
export function routePreview(element: HTMLMediaElement, output: PreviewOutput): () => void {
  const route = routes.get(element) ?? openRoute(element, output);
  return () => queueMicrotask(() => element.isConnected || route?.close());
}

function openRoute(element: HTMLMediaElement, output: PreviewOutput): Route | null {
  const context = new AudioContext({ sinkId: output.sinkId });
  try {
    const reachable = Math.max(outputsOf(context), output.deviceOutputs);
    const landing = output.landing && landingWidth(output.landing) <= reachable ? output.landing : null;
    const outputs = createWindowOutputs(context, {
      onLost() {
        for (const node of [graph.output, ...landed]) node.disconnect();
        graph.setPlacement(output.unlanded);
        landMain(context, graph.output, outputs.input, null);
      },
    });
    if (landing && landingWidth(landing) > outputs.opened) outputs.open(landingWidth(landing));
    const graph = createSplitTrackGraph(context, new MediaElementAudioSourceNode(context, { mediaElement: element }), {
      leftVolume: 1,
      rightVolume: 1,
      placement: output.landing && !landing ? output.unlanded : output.placement,
    });
    const landed = landMain(context, graph.output, outputs.input, landing);
    void context.resume();
    const route: Route = {
      graph,
      close() {
        routes.delete(element);
        outputs.close(graph.disconnect);
      },
    };
    routes.set(element, route);
    return route;
  } catch {
    void context.close();
    return null;
  }
}
