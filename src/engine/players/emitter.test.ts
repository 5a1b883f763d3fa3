/*
 * Follows one emitter through failing, leaving and clearing, with a single list that shows who was
 * called and in what order.
 */
import { expect, it } from 'vitest';
import { createPlayerEmitter } from './emitter';

it('calls listeners in their order, past one that fails, until they leave', () => {
  const emitter = createPlayerEmitter();
  const heard: string[] = [];
  emitter.on('error', (message) => {
    heard.push(`first: ${message}`);
    throw new Error('A screen is broken.');
  });
  const leave = emitter.on('error', (message) => heard.push(`second: ${message}`));

  emitter.emit('error', 'No picture.');
  // Nobody listens to this event, which must be no error.
  emitter.emit('ended');
  leave();
  // Leaving twice does no harm and leaves the first listener in place.
  leave();
  emitter.emit('error', 'No sound.');
  emitter.clear();
  emitter.emit('error', 'Nobody hears this.');

  expect(heard).toEqual(['first: No picture.', 'second: No picture.', 'first: No sound.']);
});
