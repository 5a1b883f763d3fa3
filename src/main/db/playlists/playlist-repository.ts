/*
 * Builds one repository from separate parts that share a single set of resolved ports, so they use
 * the same database, clock and source of ids.
 */
import { type RepositoryDeps, resolveDeps } from '../repository-ports';
import { createSlidePart, type SlidePart } from '../slides/slide-part';
import { createPlaylistCaptures, type PlaylistCaptures } from './captured-playlist';
import { createPlaylistPart, type PlaylistPart } from './playlist-part';
import { createStubPart, type StubPart } from './stub-part';
import { createTransitionPart, type TransitionPart } from './transition-part';

/** Playlists, their slides and connectors, and the stubs of those that a later version made. */
export type PlaylistRepository = PlaylistPart & SlidePart & TransitionPart & StubPart & PlaylistCaptures;

export function createPlaylistRepository(deps: RepositoryDeps): PlaylistRepository {
  const ports = resolveDeps(deps);
  const parts = {
    ...createPlaylistPart(ports),
    ...createSlidePart(ports),
    ...createTransitionPart(ports),
    ...createStubPart(ports),
  };
  // The captures are made last because they are handed the methods of the other parts; spread
  // last, they would also win over an equal name.
  return { ...parts, ...createPlaylistCaptures(ports, parts) };
}
