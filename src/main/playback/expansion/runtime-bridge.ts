import type { PreparedTransition } from '../../../shared/playback/prepared-slide';
import { type ExpansionPlugin, SLIDESHOW_EXPANSION_NAME } from './chain';

/** A step that can also build a bridge of pads while the service runs. */
export interface RuntimeBridge extends ExpansionPlugin {
  /** The settings of a bridge that the operator asks for, as a connector stores them. */
  runtimeBridgeConfig(): string;
  /** The fade into a bridge of these settings; null when they build none. */
  runtimeBridgeEntry(config: string | null): PreparedTransition | null;
}

/** Ask the chain's steps in order: the first that is one answers. */
export function asRuntimeBridge(plugin: ExpansionPlugin | RuntimeBridge): RuntimeBridge | null {
  return 'runtimeBridgeConfig' in plugin ? plugin : null;
}

/** The connector that asks the chain for a bridge, in place of the one that stood there. */
export function connectorRequest(existing: PreparedTransition | null): PreparedTransition {
  return {
    type: 'auto_pad',
    overlapDuration: existing?.overlapDuration ?? null,
    fadeOutDuration: existing?.fadeOutDuration ?? null,
    fadeInDuration: existing?.fadeInDuration ?? null,
    fadeOutDelaySec: existing?.fadeOutDelaySec ?? null,
    autoPadConfig: existing?.autoPadConfig ?? null,
    presenterNotes: existing?.presenterNotes ?? null,
  };
}

/** For a bridge between slides of the running queue: a lone slide of a slideshow would be dropped for want of its row. */
export function withoutSlideshowStep(plugins: readonly ExpansionPlugin[]): readonly ExpansionPlugin[] {
  return plugins.filter(({ name }) => name !== SLIDESHOW_EXPANSION_NAME);
}
