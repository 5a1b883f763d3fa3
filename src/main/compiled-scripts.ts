import { createHash } from 'node:crypto';
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname } from 'node:path';
import { Script } from 'node:vm';

/** What is kept goes with one text of the script, whose digest comes first. */
const DIGEST_BYTES = 20;

/**
 * Has the scripts of a folder run as Node compiled them at an earlier start, which takes it a third of the time until the
 * browser starts. From version 22 on, Node can do this by itself: `module.enableCompileCache`.
 */
export function createCompiledScripts({ extensions }: NodeJS.Require, folder: string): { keep(): void } {
  const compiledAnew: { readonly keptAs: string; readonly digest: Buffer; readonly script: Script }[] = [];
  const plain = extensions['.js'];

  extensions['.cjs'] = (module, file) => {
    if (dirname(file) !== folder) return plain(module, file);
    const source = readFileSync(file);
    const digest = createHash('sha1').update(source).digest();
    const keptAs = `${file}.compiled`;
    const script = new Script(`(function (exports, require, module, __filename, __dirname) {${source}\n})`, {
      filename: file,
      cachedData: readKept(keptAs, digest),
    });
    // Node refuses what another version of it has compiled.
    if (script.cachedDataRejected !== false) compiledAnew.push({ keptAs, digest, script });
    script.runInThisContext()(module.exports, createRequire(file), module, file, folder);
  };

  return {
    keep() {
      for (const { keptAs, digest, script } of compiledAnew.splice(0)) {
        // Whoever starts meanwhile reads it whole, and another who writes it has a file of its own.
        const fresh = `${keptAs}.${process.pid}`;
        try {
          writeFileSync(fresh, Buffer.concat([digest, script.createCachedData()]));
          renameSync(fresh, keptAs);
        } catch {
          // Where the application may not write, it starts as any other.
          return;
        }
      }
    },
  };
}

function readKept(path: string, digest: Buffer): Buffer | undefined {
  try {
    const kept = readFileSync(path);
    return kept.subarray(0, DIGEST_BYTES).equals(digest) ? kept.subarray(DIGEST_BYTES) : undefined;
  } catch {
    // Not there yet.
    return undefined;
  }
}
