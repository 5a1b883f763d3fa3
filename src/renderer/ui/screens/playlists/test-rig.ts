/** For the tests of the panels beside the running order. */
export { createRig } from './testing/rig';
export { playlistAnswers, type StoredSlide } from './testing/stored-playlists';
