import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';

/** Lets go of what is dragged. For a moment after it, a click is taken for the end of the drag. */
export async function drop(page: Page): Promise<void> {
  await page.mouse.up();
  await pause(100);
}
