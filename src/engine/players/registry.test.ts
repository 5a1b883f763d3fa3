/*
 * Checks that the registry keeps the last factory of a kind and hands it the context and slide
 * unchanged, and that a kind without one is refused with an error naming it.
 */
import { expect, it, vi } from 'vitest';
import { preparedSlide } from '../../shared/testing/prepared-slide';
import type { PlayerContext, PlayerFactory } from './protocol';
import { createPlayerRegistry, UnregisteredMediaKind } from './registry';

const context = {} as PlayerContext;

it("builds the player of a slide's kind, from the latest factory", () => {
  const registry = createPlayerRegistry();
  const [earlier, later] = [vi.fn<PlayerFactory>(), vi.fn<PlayerFactory>()];
  registry.register('image', earlier);
  registry.register('image', later);
  const slide = preparedSlide({ mediaType: 'image' });
  registry.resolve(slide, context);
  expect(later).toHaveBeenCalledExactlyOnceWith(context, slide);
  expect(earlier).not.toHaveBeenCalled();
});

it('refuses a kind without a player, and says which ones it has', () => {
  const registry = createPlayerRegistry();
  // The slide's media type is 'stems', but the registry looks it up by the kind that mediaKindOf
  // makes of it, hence 'song' in the messages.
  const resolve = () => registry.resolve(preparedSlide({ mediaType: 'stems' }), context);
  expect(resolve).toThrow(UnregisteredMediaKind);
  expect(resolve).toThrow('No SlidePlayer registered for media kind "song" (registered: none).');
  registry.register('video', vi.fn());
  registry.register('audio', vi.fn());
  // The kinds are listed in the order in which they were registered.
  expect(resolve).toThrow('No SlidePlayer registered for media kind "song" (registered: video, audio).');
  expect(resolve).toThrow(expect.objectContaining({ kind: 'song' }));
});
