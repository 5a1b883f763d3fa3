/*
 * Tests a view whose code arrives later, in a real browser: once where the fetch works, once where
 * the first fetch fails. One view object outlives its mounts, while a button opens and closes the
 * screen, so both tests can see what is remembered between two visits.
 */
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ErrorBoundary } from '../../kit/error-boundary';
import { silentRendererLog } from '../../log/renderer-log';
import { Later, later } from './later';

const Screen = ({ name }: { readonly name: string }) => <p>{name}</p>;

/** Somebody opens a screen, leaves it, and comes back. */
function Window({ view }: { readonly view: ReturnType<typeof later<{ name: string }>> }) {
  // Open from the start, so the first render already asks for the code.
  const [isOpen, setIsOpen] = useState(true);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(!isOpen)}>
        Go
      </button>
      <ErrorBoundary key={`${isOpen}`} tag="shell.boundary.caught" log={silentRendererLog} fallback={<p>Failed</p>}>
        {isOpen && <Later view={view} props={{ name: 'Songs' }} />}
      </ErrorBoundary>
    </>
  );
}

it('draws a screen once its code is there, and at once from then on', async () => {
  const fetch = vi.fn(async () => Screen);
  const view = later(fetch);
  const window = await render(<Window view={view} />);
  await expect.element(window.getByText('Songs')).toBeVisible();
  await window.getByRole('button').click();
  await window.getByRole('button').click();
  // Read without waiting: a screen drawn one step late would leave only the button's "Go" here.
  expect(window.container.textContent).toBe('GoSongs');
  expect(fetch).toHaveBeenCalledOnce();
});

it('tells of code that can not be fetched, and tries again for who comes back', async () => {
  // React reports an error that a boundary caught to the console as well.
  vi.spyOn(console, 'error').mockReturnValue();
  // Only the first call is rejected; the next one falls back to the function given.
  const fetch = vi.fn(async () => Screen).mockRejectedValueOnce(new Error('gone'));
  const window = await render(<Window view={later(fetch)} />);
  await expect.element(window.getByText('Failed')).toBeVisible();
  // Each press changes the boundary's key, which clears its caught error; the second also mounts
  // the view anew, and that starts the second fetch.
  await window.getByRole('button').click();
  await window.getByRole('button').click();
  await expect.element(window.getByText('Songs')).toBeVisible();
});
