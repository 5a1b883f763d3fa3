/** Does the same for each element in order, at most `width` of them at once. `work` tells of its own failures. */
export async function fewAtATime<Element>(
  elements: readonly Element[],
  width: number,
  work: (element: Element) => Promise<void>,
): Promise<void> {
  // All workers take from the one iterator.
  const waiting = elements.values();
  async function worker(): Promise<void> {
    for (const element of waiting) await work(element);
  }
  await Promise.all(Array.from({ length: width }, worker));
}
