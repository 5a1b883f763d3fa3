const SOON_MS = 500;

/** Waits for a slide's media, but not for long: slow media is shown late rather than its slide. */
export async function soon(media: Promise<unknown>): Promise<void> {
  await Promise.race([media, new Promise((resolve) => setTimeout(resolve, SOON_MS))]);
}
