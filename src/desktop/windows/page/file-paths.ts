import type { DevToolsSession } from '../../browser/pipe';

/** The paths behind files that the page holds in a list of this name; an empty text where there is none. */
export function readFilePaths(session: DevToolsSession, listName: string, count: number): Promise<string[]> {
  return Promise.all(
    Array.from({ length: count }, async (_, index) => {
      const expression = `window[${JSON.stringify(listName)}][${index}]`;
      const { result } = await session.send('Runtime.evaluate', { expression });
      if (result.objectId === undefined) return '';
      return (await session.send('DOM.getFileInfo', { objectId: result.objectId })).path;
    }),
  );
}
