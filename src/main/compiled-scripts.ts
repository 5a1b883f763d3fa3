import { readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname } from 'node:path';
import { Script } from 'node:vm';

/** What is kept goes with one state of the script's file, which comes first. */
const STATE_BYTES = 32;

/**
 * Has the scripts of a folder run as Node compiled them at an earlier start, which takes it a third of the time until the
 * browser starts. From version 22 on, Node can do this by itself: `module.enableCompileCache`.
 */
export function createCompiledScripts({ extensions }: NodeJS.Require, folder: string): { keep(): void } {
  const compiledAnew: { readonly keptAs: string; readonly state: Buffer; readonly script: Script }[] = [];
  const plain = extensions['.js'];

  extensions['.cjs'] = (module, file) => {
    if (dirname(file) !== folder) return plain(module, file);
    const state = stateOf(file);
    const source = readFileSync(file);
    const keptAs = `${file}.compiled`;
    const script = new Script(`(function (exports, require, module, __filename, __dirname) {${source}\n})`, {
      filename: file,
      cachedData: readKept(keptAs, state),
    });
    // Node refuses what another version of it has compiled.
    if (script.cachedDataRejected !== false) compiledAnew.push({ keptAs, state, script });
    script.runInThisContext()(module.exports, createRequire(file), module, file, folder);
  };

  return {
    keep() {
      for (const { keptAs, state, script } of compiledAnew.splice(0)) {
        // Whoever starts meanwhile reads it whole, and another who writes it has a file of its own.
        const fresh = `${keptAs}.${process.pid}`;
        try {
          writeFileSync(fresh, Buffer.concat([state, script.createCachedData()]));
          renameSync(fresh, keptAs);
        } catch {
          // Where the application may not write, it starts as any other.
          return;
        }
      }
    },
  };
}

/** Every change of a file changes its times; a digest of its text would take longer. */
function stateOf(file: string): Buffer {
  const { ino, size, mtimeMs, ctimeMs } = statSync(file);
  return Buffer.from(new Float64Array([ino, size, mtimeMs, ctimeMs]).buffer);
}

function readKept(path: string, state: Buffer): Buffer | undefined {
  try {
    const kept = readFileSync(path);
    return kept.subarray(0, STATE_BYTES).equals(state) ? kept.subarray(STATE_BYTES) : undefined;
  } catch {
    // Not there yet.
    return undefined;
  }
}
