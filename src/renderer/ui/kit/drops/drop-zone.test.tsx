/*
 * Plays a drag over a `DropZone` by hand-made events that share one `DataTransfer`, first empty,
 * then holding a file.
 */
import { expect, it, vi } from 'vitest';
import { mountView } from '../../testing/mount-view';
import { DropZone } from './drop-zone';

it('takes files from the moment they come, so that a quick hand loses none', async () => {
  const onDrop = vi.fn(async () => undefined);
  const view = await mountView(
    <DropZone noun="file" text="Each becomes a slide." busyTitle="Importing files…" onDrop={onDrop}>
      My Media
    </DropZone>,
  );
  const place = view.getByText('My Media').element();
  const dataTransfer = new DataTransfer();
  /** Whether somebody has answered: the system takes a drop back that nobody wants. */
  const drag = (type: string) =>
    !place.dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));
  // Without a file `types` lacks `Files`, so `hover` leaves the event alone.
  expect(drag('dragenter')).toBe(false);

  dataTransfer.items.add(new File(['film'], 'film.mp4'));
  // The very first event has to be answered already, not just the `dragover` after it.
  expect(drag('dragenter')).toBe(true);
  await expect.element(view.getByText('Add 1 file')).toBeVisible();
  expect(drag('dragover')).toBe(true);
  drag('drop');
  await vi.waitFor(() => expect(onDrop).toHaveBeenCalledWith([expect.objectContaining({ name: 'film.mp4' })]));
});
