export * from './fake-show';
export { checkRandomShows } from './random-shows';
