/*
 * Describes the slide on air beside its thumbnail: the title, then a line of short facts, then the
 * background and the transition. The facts are collected into one list and whatever is missing is
 * filtered out before the separators are set. Shown as a single item, the slide loses the
 * background and transition blocks, which leaves the title and the facts.
 */
import type { ReactNode } from 'react';
import { Icon } from '../../../kit/controls/icon';
import { Spell, useSpell } from '../../../window/spelling/spelling';
import { displayTitleOf } from '../facts/slide-facts';
import { backgroundRowOf, mediaBadgeOf, slideInfoDurationText } from '../facts/slide-info';
import { slideThumbnailSource } from '../facts/thumbnails';
import { transitionLabelOf } from '../facts/transition-label';
import { useComposeAsSingle, useLogicalPosition, usePlaybackStore } from '../state/playback-context';
import './slide-info.css';
import { SlideThumb } from './slide-thumb';

const PHASES = { pre: 'Pre-service', post: 'Post-service' } as const;

/** What is on air, in words. */
export function SlideInfo() {
  const slide = usePlaybackStore((state) => state.currentSlide);
  const isSingle = useComposeAsSingle();
  const spell = useSpell();
  const position = useLogicalPosition();
  // The duration text is worked out inside the selector, so changes of the snapshot redraw this
  // only when the text differs.
  const duration = usePlaybackStore(({ snapshot }) =>
    slideInfoDurationText(slide, { facts: snapshot ?? NO_FACTS, isSingle, position, spell }),
  );
  const badge = mediaBadgeOf(slide);
  // Null hides the whole block. A background without a label is called Colour.
  const background = isSingle ? null : backgroundRowOf(slide);
  // Filtering first keeps stray separators away: with no badge, a pre-service slide and a duration
  // of 3:20 give "Pre-service · 3:20", with no dot in front.
  const facts = [
    badge && (
      <span key="badge">
        <Icon name={badge.icon} /> <Spell>{badge.label}</Spell>
      </span>
    ),
    slide?.servicePhase && (
      <span key="phase">
        <Icon name="thumbtack" /> <Spell>{PHASES[slide.servicePhase]}</Spell>
      </span>
    ),
    duration,
  ].filter(Boolean);
  return (
    <div className="qx-slide-info">
      <SlideThumb className="qx-info-thumb" source={slideThumbnailSource(slide)} />
      <div className="qx-info-body">
        <div className="qx-title qx-line">{displayTitleOf(slide)}</div>
        <div className="qx-info-fact qx-line">
          {facts.flatMap((fact, index) => (index > 0 ? [' · ', fact] : [fact]))}
        </div>
      </div>
      {background && (
        <Fact caption="Background">
          {background.fill && <span className="qx-info-colour" style={{ background: background.fill }} />}
          {background.thumbnailUrl && <img className="qx-info-colour" src={background.thumbnailUrl} alt="" />}
          {background.label ?? <Spell>Colour</Spell>}
        </Fact>
      )}
      {!isSingle && (
        <Fact caption="Transition">
          <Spell>{transitionLabelOf(slide)}</Spell>
        </Fact>
      )}
    </div>
  );
}

/**
 * Stands in until there is a snapshot: nothing in transition, no slide length and no known media
 * length.
 */
const NO_FACTS = { transitionState: 'idle', slideDurationSec: 0, mediaDurationSec: null } as const;

function Fact({ caption, children }: { readonly caption: string; readonly children: ReactNode }) {
  return (
    <div>
      <div className="qx-caption">
        <Spell>{caption}</Spell>
      </div>
      <div className="qx-info-fact">{children}</div>
    </div>
  );
}
