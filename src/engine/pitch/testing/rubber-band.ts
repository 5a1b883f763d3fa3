import { readFile } from 'node:fs/promises';

/** The Rubber Band Library compiled in Node, where no page serves it. */
export async function compileRubberBand(): Promise<WebAssembly.Module> {
  return WebAssembly.compile(await readFile(new URL('../rubber-band/library/rubberband.wasm', import.meta.url)));
}
