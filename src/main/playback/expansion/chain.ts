import { type Log, reasonOf } from '../../../shared/log';
import type { PreparedSlide } from '../../../shared/playback/prepared-slide';

/**
 * A step on the way from a stored playlist to its queue. It takes and answers the whole list, and also takes slides that
 * a running service holds, which have been through it before.
 */
export interface ExpansionPlugin {
  readonly name: string;
  expand(slides: readonly PreparedSlide[]): readonly PreparedSlide[];
  /** Whether this computer has a pad in the slide's key. */
  padCoversSlide?(slide: PreparedSlide): boolean;
}

/** Declared here, so that a caller can leave the step out without loading it. */
export const SLIDESHOW_EXPANSION_NAME = 'core-slideshow';

/** Each step's maker under the step's name, in the order that the steps run in. */
export type ExpansionRegistry = Readonly<Record<string, () => ExpansionPlugin>>;

/** The steps asked for, in the registry's order; a brand can add a step but neither move nor double one. */
export function buildExpansionChain(
  wanted: readonly string[],
  registry: ExpansionRegistry,
  defaults: readonly string[] = [],
): readonly ExpansionPlugin[] {
  const asked = new Set([...defaults, ...wanted]);
  return Object.entries(registry).flatMap(([name, create]) => (asked.has(name) ? [create()] : []));
}

/** A step that fails is left out: a service without its pads is better than none. */
export function expandPlaylist(
  slides: readonly PreparedSlide[],
  plugins: readonly ExpansionPlugin[],
  log: Log,
): readonly PreparedSlide[] {
  return plugins.reduce((current, plugin) => {
    try {
      return plugin.expand(current);
    } catch (failure) {
      log.warn('playback.expansion.plugin-failed', { plugin: plugin.name, reason: reasonOf(failure) });
      return current;
    }
  }, slides);
}
