/** For the screens that the editor opens over. */
export { editorAnswers } from './testing/example-opening';
