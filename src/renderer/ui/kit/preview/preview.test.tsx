/*
 * Presses, measures and plays previews in a real browser. The first tests look at a poster before
 * it plays: who is asked to start it, and where its words lie. The later ones give it an address
 * and follow the audio player's button and bar. Some use a silent sound that does load, others an
 * address that stays without data, which holds the player in its loading state for as long as the
 * test needs.
 */
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { sanitiseTextOverlay } from '../../../../shared/slides/look/text-overlay';
import { silentWavDataUrl } from '../../frame/startup/audio-warmup';
import { mountView } from '../../testing/mount-view';
import { ReadablePicture } from '../faces/readable-picture';
import { PreviewPoster } from './preview-poster';
import { setPreviewLevels } from './stage/preview-output';

/**
 * Answers the one setting that matters here; for any other key the answer is undefined, as for a
 * setting not yet made.
 */
const settings = (speakers: string) => ({
  answers: { 'store:get': (key: string) => (key === 'audio.speakers' ? speakers : undefined) },
});

it('asks its owner to play, and waits for the address with a spinner', async () => {
  const play = vi.fn();
  const view = await mountView(<PreviewPoster posterFill="#205ca0" title="Welcome" onPlay={play} />);
  await view.getByRole('button', { name: 'Preview Welcome' }).click();
  expect(play).toHaveBeenCalledOnce();
  // The press alone changes nothing in the poster: the spinner comes when its owner says that it
  // is loading.
  await view.rerender(<PreviewPoster posterFill="#205ca0" title="Welcome" loading onPlay={play} />);
  expect(view.container.querySelector('.qx-spinner')).not.toBeNull();
});

it('starts a waiting sound wherever it is pressed, once', async () => {
  const play = vi.fn();
  const view = await mountView(<PreviewPoster mediaType="audio" title="Prelude" onPlay={play} />);
  // The button lies over the time.
  await view.getByText('0:00 / 0:00').click({ force: true });
  expect(play).toHaveBeenCalledOnce();
  await view.getByRole('button', { name: 'Play Prelude' }).click();
  // The count runs on from the first press, so two means one more.
  expect(play).toHaveBeenCalledTimes(2);
});

it('keeps a slide’s words within its picture’s own shape, as the room does', async () => {
  // An upright picture in a wide frame, so that the picture's width and the frame's differ
  // clearly.
  const canvas = Object.assign(document.createElement('canvas'), { width: 300, height: 400 });
  const words = sanitiseTextOverlay({ text_content: 'Welcome' });
  const view = await mountView(
    <div style={{ width: 640 }}>
      <PreviewPoster posterUrl={canvas.toDataURL()} posterFit="cover" words={words} />
      <div className="qx-poster">
        <ReadablePicture sources={[canvas.toDataURL()]} words={words} />
      </div>
      <PreviewPoster posterFill="#205ca0" words={words} />
    </div>,
  );
  const widths = () =>
    view
      .getByText('Welcome')
      .elements()
      .map((element) => element.getBoundingClientRect().width);
  // A frame 640 wide at 16 to 9 is 360 high, and a 300 by 400 picture of that height is 270 wide.
  // The first two must agree, and the colour has no shape of its own, so its words get the full
  // 640. The poster learns its picture's size on load, hence the wait.
  await vi.waitFor(() => expect(widths()).toEqual([270, 270, 640]));
});

it.each([
  ['stereo', false],
  ['mono', true],
])('on %s speakers, a sound is placed: %s', async (speakers, isPlaced) => {
  let playing: HTMLMediaElement | null = null;
  const view = await mountView(
    <PreviewPoster
      mediaType="audio"
      title="Prelude"
      expandedSrc={silentWavDataUrl()}
      mediaRef={(element) => {
        playing = element;
      }}
    />,
    settings(speakers),
  );
  await vi.waitFor(() => expect(playing).not.toBeNull());
  // The answer tells whether the sound was placed: true on mono speakers, false on stereo.
  expect(setPreviewLevels(playing, 1, 1)).toBe(isPlaced);
  await view.unmount();
  // On the way out the owner is handed null, and so keeps no element that has left the page.
  expect(playing).toBeNull();
});

/**
 * No data is ever added to this source, so an element given its address goes on loading. Each call
 * makes a new address.
 */
const neverLoads = () => URL.createObjectURL(new MediaSource());

/**
 * An owner who takes the address away on pause, so each Play starts with a new one.
 */
function Example() {
  const [address, setAddress] = useState<string | null>(null);
  const play = () => setAddress(neverLoads());
  const pause = () => setAddress(null);
  return <PreviewPoster mediaType="audio" title="Prelude" expandedSrc={address} onPlay={play} onPause={pause} />;
}

it('is paused by the same key that has started it', async () => {
  const view = await mountView(<Example />, settings('stereo'));
  view.getByRole('button', { name: 'Play Prelude' }).element().focus();
  // The first Enter brings an address, the second takes it away and the third brings another. The
  // focus has to stay on the button throughout, or the next Enter would go elsewhere.
  for (const name of ['Pause Prelude', 'Play Prelude', 'Pause Prelude']) {
    await userEvent.keyboard('{Enter}');
    await expect.element(view.getByRole('button', { name })).toHaveFocus();
  }
});

it('pauses a sound that still loads, and plays it again', async () => {
  const view = await mountView(
    <PreviewPoster mediaType="audio" title="Prelude" expandedSrc={neverLoads()} />,
    settings('stereo'),
  );
  await vi.waitFor(() => expect(view.container.querySelector('audio')).not.toBeNull());
  await view.getByRole('button', { name: 'Pause Prelude' }).click();
  // Here the owner keeps the address, so this press goes to the element's own play. The button
  // turns when the element reports that it plays, though no sound has come yet.
  await view.getByRole('button', { name: 'Play Prelude' }).click();
  await expect.element(view.getByRole('button', { name: 'Pause Prelude' })).toBeVisible();
});

it('moves by the arrow keys, never past its end', async () => {
  const view = await mountView(
    <PreviewPoster mediaType="audio" expandedSrc={silentWavDataUrl()} durationSeconds={100} />,
    settings('stereo'),
  );
  const slider = view.getByRole('slider', { name: 'Seek' });
  slider.element().focus();
  await userEvent.keyboard('{End}');
  // By the 100 seconds given, the end would read 1:40. The 0:00 comes from the sound itself, which
  // ends within its first second.
  await expect.element(slider).toHaveAttribute('aria-valuetext', '0:00');
  await userEvent.keyboard('{Home}');
  // The length after the stroke is left open; the position is what Home has to bring back.
  await expect.element(view.getByText(/0:00 \/ /)).toBeVisible();
});
