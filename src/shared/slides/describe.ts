import { isObject, recordOf } from '../values/json';
import { audioOf, type SlideDocument, toDoc } from './document';
import { fileRefs, type SlotFileRef } from './file-refs';
import { normalise } from './normalise';

/** What a slide is, for whoever plays, prepares or lists it. A member copied from the document may hold any value. */
export interface SlideDescriptor {
  /** The kind of the visual; "none" without one. */
  visual: unknown;
  /** The source of the slide's own sound. */
  primaryAudio: unknown;
  /** The source of its bed. */
  backgroundAudio: unknown;
  hasText: boolean;
  /** The slide is a slideshow. */
  isRotation: boolean;
  childCount: number;
  timing: {
    policy: unknown;
    decidedBy: unknown;
    seconds: unknown;
    /** Nothing but the operator ends the slide. */
    infinite: boolean;
  };
  /** Which side of its audio is heard. */
  sounding: 'background' | 'primary' | null;
  headline: 'song' | 'slideshow' | 'video' | 'audio' | 'music' | 'image' | 'color';
  /** Its own sound can be in a key. */
  keyable: boolean;
  /** Its key is that of whichever track of its service-music package is playing. */
  bindsPadKeyAtRuntime: boolean;
  refs: SlotFileRef[];
  capabilities: SlideCapabilities;
}

/** What the editor may offer to add or change. */
export interface SlideCapabilities {
  canAddAudio: boolean;
  canAddBed: boolean;
  canAddVisual: boolean;
  canAddText: boolean;
  canTrim: boolean;
  canLoop: boolean;
  canHold: boolean;
  hasLevel: boolean;
}

export function describe(input: unknown, { childCount = 0 }: { childCount?: number } = {}): SlideDescriptor {
  const doc = normalise(toDoc(input));
  const { visual, primary, background, timing } = slotsOf(doc);
  const isRotation = visual?.kind === 'children';
  return {
    visual: visual ? visual.kind : 'none',
    primaryAudio: primary ? primary.source : null,
    backgroundAudio: background ? background.source : null,
    hasText: isObject(doc.text),
    isRotation,
    childCount,
    timing: {
      policy: timing.policy,
      decidedBy: timing.decided_by,
      seconds: timing.seconds,
      infinite:
        timing.policy === 'hold' ||
        (timing.policy === 'loop' && timing.seconds === null) ||
        (isRotation && recordOf(visual.rotation).end_mode === 'loop'),
    },
    sounding: background ? 'background' : primary ? 'primary' : null,
    headline: headline(doc),
    keyable: primary?.source === 'file' || primary?.source === 'stems' || primary?.source === 'visual',
    bindsPadKeyAtRuntime: background?.source === 'pool',
    refs: fileRefs(doc),
    capabilities: capabilitiesOf(doc),
  };
}

export function capabilities(input: unknown): SlideCapabilities {
  return capabilitiesOf(normalise(toDoc(input)));
}

function capabilitiesOf(doc: SlideDocument): SlideCapabilities {
  const { visual, primary, background, timing } = slotsOf(doc);
  const isSlideshow = visual?.kind === 'children';
  const bearsLength = timing.decided_by === 'audio.primary' || timing.decided_by === 'visual';
  return {
    canAddAudio: !isSlideshow && !primary && !background,
    canAddBed: !background && (!primary || primary.source === 'visual'),
    canAddVisual: !visual,
    canAddText: !isSlideshow,
    canTrim: bearsLength,
    canLoop: !isSlideshow && (bearsLength || visual?.kind === 'video'),
    canHold: !isSlideshow,
    hasLevel: primary !== null || background !== null,
  };
}

function slotsOf(doc: SlideDocument) {
  return {
    visual: isObject(doc.visual) ? doc.visual : null,
    timing: recordOf(doc.timing),
    ...audioOf(doc),
  };
}

function headline(doc: SlideDocument): SlideDescriptor['headline'] {
  const { visual, primary, background } = slotsOf(doc);
  if (isObject(doc.song)) return 'song';
  if (visual?.kind === 'children') return 'slideshow';
  if (primary) return primary.source === 'visual' ? 'video' : 'audio';
  if (background && visual?.kind === 'color' && !isObject(doc.text)) return 'music';
  return visual?.kind === 'video' || visual?.kind === 'image' ? visual.kind : 'color';
}
