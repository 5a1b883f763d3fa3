// A step is done again only when what it reads has changed since it last went well.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = join(dirname(fileURLToPath(import.meta.url)), '../..');
const stamps = join(root, 'dist', '.steps');
const everything = process.env.CI === 'true';

/** Every file below the given files and folders of the project, without what is made or installed. */
function* filesOf(paths) {
  for (const path of paths) {
    const full = join(root, path);
    const stat = statSync(full, { throwIfNoEntry: false });
    if (!stat) continue;
    if (!stat.isDirectory()) yield path;
    else
      yield* filesOf(
        readdirSync(full)
          .sort()
          .map((name) => join(path, name)),
      );
  }
}

function fingerprint(paths) {
  const hash = createHash('sha256').update(process.version);
  for (const file of filesOf(paths)) hash.update(`\0${file}\0`).update(readFileSync(join(root, file)));
  return hash.digest('hex');
}

/**
 * Runs `work` unless the files it `reads` are as they were when it last succeeded, and what it `makes` is still there;
 * answers what it answered then. A step with `always` runs each time in CI.
 */
export async function step(name, { reads, makes = [], always = false }, work) {
  const stamp = join(stamps, `${name}.json`);
  const now = fingerprint(reads);
  if (!(always && everything) && makes.every((path) => existsSync(join(root, path)))) {
    try {
      const last = JSON.parse(readFileSync(stamp, 'utf8'));
      if (last.fingerprint === now) return last.answer;
    } catch {
      // No stamp yet, or one cut short: the step has to run.
    }
  }
  const startedMs = Date.now();
  const answer = await work();
  mkdirSync(stamps, { recursive: true });
  writeFileSync(stamp, JSON.stringify({ fingerprint: now, answer: answer ?? null }));
  console.log(`${name}: ${((Date.now() - startedMs) / 1000).toFixed(1)} s`);
  return answer ?? null;
}

/** Runs a program in the project's folder; ends this process with its exit code when it fails. */
export function run(program, args, { onFailure, ...options } = {}) {
  const result = spawnSync(program, args, { cwd: root, stdio: 'inherit', ...options });
  if (result.error) console.error(`${program}: ${result.error.message}`);
  if (result.status !== 0) {
    onFailure?.();
    process.exit(result.status ?? 1);
  }
  return result;
}

/** Runs a tool that the project's packages brought. */
export const tool = (name, args, options) => run(join(root, 'node_modules', '.bin', name), args, options);
