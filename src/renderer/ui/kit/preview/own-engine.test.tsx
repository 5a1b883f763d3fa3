/*
 * Runs previews with a real sound, without an app behind them: once through the song's inline
 * preview and once through the hook alone. The first test goes from a failed start to a playing
 * one and has the shared gate end it. The second moves a level while the sound plays, and expects
 * the owner to hear of it when the panel is gone.
 */
import { useEffect, useRef } from 'react';
import { expect, it, vi } from 'vitest';
import type { PreparedSlide } from '../../../../shared/playback/prepared-slide';
import { preparedSlide } from '../../../../shared/testing/prepared-slide';
import { exampleSong } from '../../testing/example-song';
import { mountView } from '../../testing/mount-view';
import { silentSound } from '../../testing/silent-sound';
import { previewGate } from '../../window/previews/preview-gate';
import type { SlidePreview } from '../../window/previews/slide-preview';
import { SongInlinePreview } from './song-inline-preview';
import { useSlidePreview } from './use-slide-preview';

const answers = { 'store:get': () => undefined };
const soundSlide = async () =>
  preparedSlide({ id: 'sound', slideType: 'media', mediaType: 'audio', mediaUrl: await silentSound() });

it('plays a song in the place of its poster until another preview begins', async () => {
  // The first press finds nothing to play and the next ones find a sound, so one test covers both
  // the message and trying again.
  const prepare = vi
    .fn<() => Promise<PreparedSlide | null>>()
    .mockResolvedValueOnce(null)
    .mockImplementation(soundSlide);
  const view = await mountView(<SongInlinePreview posterUrl={null} text={exampleSong} prepare={prepare} />, {
    answers,
  });
  const play = view.getByRole('button', { name: 'Preview Lanterns on the Hill' });
  await play.click();
  await expect.element(view.getByText('This preview couldn’t play.')).toBeVisible();
  await play.click();
  await expect.element(view.getByRole('button', { name: 'Stop preview' })).toBeVisible();
  expect(getComputedStyle(view.container.querySelector('.qx-staged-preview-stage') ?? view.container).visibility).toBe(
    'visible',
  );
  // Ends the preview from outside, without its own Stop button.
  previewGate.stopAll();
  await expect.element(play).toBeVisible();
  // The stage itself stays in the page and must be empty; were it gone, this would be undefined
  // and fail.
  expect(view.container.querySelector('.qx-staged-preview-stage')?.childElementCount).toBe(0);
});

/**
 * Panel puts its preview here, so that the test can call it from outside React.
 */
let preview: SlidePreview;

function Panel({ slide, onMoved }: { readonly slide: PreparedSlide; readonly onMoved: () => void }) {
  const stage = useRef<HTMLDivElement>(null);
  const own = useSlidePreview(slide, onMoved);
  useEffect(() => {
    preview = own;
    // The stage is in the page by the time an effect runs, and playing needs it to draw in.
    if (stage.current) void own.play(stage.current);
  }, [own]);
  return <div ref={stage} style={{ width: 320, height: 180 }} />;
}

it('previews a sound, and hands over what was moved as its panel closes', async () => {
  const onMoved = vi.fn();
  const view = await mountView(<Panel slide={await soundSlide()} onMoved={onMoved} />, { answers });
  // Wait for the sound to run before moving anything, as play isn't awaited in the panel.
  await vi.waitFor(() => expect(view.container.querySelector('audio')?.paused).toBe(false));
  preview.move({ volume: 0.5 });
  await view.unmount();
  expect(onMoved).toHaveBeenCalledExactlyOnceWith('sound', { volume: 0.5 });
});
