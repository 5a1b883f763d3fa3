import type { HTMLAttributes, ReactNode, Ref } from 'react';
import { useSpell } from '../../../window/spelling/spelling';
import { Icon } from '../../controls/icon';
import './staged-preview.css';

export interface StagedPreviewProps extends HTMLAttributes<HTMLDivElement> {
  readonly isPlaying: boolean;
  /** What the preview's engine draws into. */
  readonly stage: Ref<HTMLDivElement>;
  readonly onStop: () => void;
  /** The poster, in whose place it plays. */
  readonly children: ReactNode;
}

/** A poster, and the stage of an engine of the preview's own in its place. */
export function StagedPreview({ isPlaying, stage, onStop, children, ...rest }: StagedPreviewProps) {
  const spell = useSpell();
  return (
    <div {...rest} className="qx-staged-preview">
      {!isPlaying && children}
      <div ref={stage} className="qx-poster qx-staged-preview-stage" hidden={!isPlaying} />
      {isPlaying && (
        <button type="button" className="qx-on-picture" aria-label={spell('Stop preview')} onClick={onStop}>
          <Icon name="stop" />
          {spell('Stop')}
        </button>
      )}
    </div>
  );
}
