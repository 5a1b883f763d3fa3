import { Button } from '../../../kit/controls/button';

/** Where the presenter can't be drawn. It reads no store, which is the likeliest to have failed; a reload stops nothing. */
export function PlaybackErrorPanel({
  stageIsAudience,
  onStop,
  onReload,
}: {
  readonly stageIsAudience: boolean;
  readonly onStop: () => void;
  readonly onReload: () => void;
}) {
  return (
    <div role="alert" className="qx-boundary-panel">
      <h2 className="qx-dialog-title">Playback controls hit a problem</h2>
      <p className="qx-dialog-error">
        {stageIsAudience
          ? 'Playback on this screen has stopped. Stop the playlist, or reload the controls.'
          : 'The projector keeps playing. Stop the playlist, or reload the controls.'}
      </p>
      <div className="qx-dialog-actions">
        <Button variant="destructive" onClick={onStop}>
          Stop
        </Button>
        <Button variant="ghost" onClick={onReload}>
          Reload
        </Button>
      </div>
    </div>
  );
}
