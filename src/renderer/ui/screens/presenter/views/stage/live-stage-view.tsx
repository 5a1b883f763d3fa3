/*
 * Opens the picture engine inside a div of this window and lays React views beside it. An effect
 * does so once the div exists, then hands the result to the stage of the playback context. Trouble
 * comes back through callbacks: the sentence of a failure stays here for the operator, and the
 * context learns only whether there is one.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { sessionState } from '../../../../window/playback/session-state';
import { useRendererLog } from '../../../../window/renderer-log';
import { useShellApi } from '../../../../window/shell-api';
import { openLiveStage } from '../../stage/live-stage';
import { usePlayback, usePlaybackStore } from '../../state/playback-context';
import { selectOperatorOverlaysHidden } from '../../state/selectors';
import { StageErrorSurface } from './stage-error-surface';

/** The service's own picture in this window, as large as it fits, with what only the operator sees over it. */
export function LiveStageView({ children }: { readonly children?: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const { store } = useShellApi();
  const { stage, stageStalls, stageFails } = usePlayback();
  const isSeenByRoom = usePlaybackStore(selectOperatorOverlaysHidden);
  const log = useRendererLog();

  useEffect(() => {
    const { playbackApi: api } = window;
    // Without a playback API, or in a role other than controller, nothing is opened and the div
    // stays empty.
    if (!box.current || api?.role !== 'controller') return;
    const live = openLiveStage({
      container: box.current,
      api,
      getSetting: store.get,
      lastState: sessionState.getState().last,
      log,
      onStall: stageStalls,
      onFailure(sentence) {
        // A null sentence takes the earlier error away here and reports false to the context.
        setFailure(sentence);
        stageFails(sentence !== null);
      },
    });
    const leave = stage.fill(live);
    // Undone in reverse: the stage lets go before the picture it was given is disposed.
    return () => {
      leave();
      live.dispose();
    };
  }, [store, stage, stageStalls, stageFails, log]);

  return (
    <div className="current-slide-stage qx-stage">
      <div className="current-slide-media qx-stage-media">
        {/* The engine draws in here, and this window's own views beside it. */}
        <div ref={box} className="qx-stage-engine" />
        <StageErrorSurface sentence={isSeenByRoom ? null : failure} />
        {children}
      </div>
    </div>
  );
}
