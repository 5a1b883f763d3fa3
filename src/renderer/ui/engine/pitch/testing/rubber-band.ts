import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';

/** The Rubber Band Library compiled in Node, where no page serves it. */
export async function compileRubberBand(): Promise<WebAssembly.Module> {
  return WebAssembly.compile(
    await readFile(createRequire(import.meta.url).resolve('rubberband-wasm/dist/rubberband.wasm')),
  );
}
