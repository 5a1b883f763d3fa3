/*
 * Copies the routing in force into the shared stage facts, at once and on each change the routing
 * reports, until the returned function is called.
 */
import { songMainMoved } from '../../../../../engine/bus/channel-map';
import type { AudioRouting } from '../../../../../engine/bus/routing/audio-routing';
import { onOpenOutputs } from '../../../../../engine/bus/routing/open-outputs';
import { NO_STAGE, stageFacts } from '../../../window/playback/stage-facts';

/** Tells the window's other screens where the stage's sound goes. Answers what takes it back. */
export function publishRouting(routing: AudioRouting): () => void {
  function publish(): void {
    const { map, outputs } = routing.inForce;
    const playing = onOpenOutputs(map, outputs);
    const movedSongs = songMainMoved(playing) ? playing : null;
    // The object told before is kept while its JSON is unchanged, so readers comparing by identity
    // see no change.
    const { movedSongs: told } = stageFacts.getState();
    stageFacts.setState({
      outputsWaitForNextStart: routing.outputsWaitForNextStart,
      clickPlays: map.monitor !== null,
      movedSongs: JSON.stringify(movedSongs) === JSON.stringify(told) ? told : movedSongs,
    });
  }

  publish();
  const stop = routing.subscribe(publish);
  return () => {
    stop();
    // Left out of the reset, so songPlaying keeps its current value.
    const { songPlaying, ...resting } = NO_STAGE;
    stageFacts.setState(resting);
  };
}
