// Runs tests. A file that fails may get more tries, each from its beginning.
import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { root } from './steps.mjs';

/** What is broken fails more files than this; a busy computer doesn't. */
const MOST_ACCIDENTS = 5;

/**
 * Runs the tests of these projects, and answers how many passed and failed. Windows, sound and pictures are tested in real
 * time, where a computer that can't keep up looks like a fault: with more `tries`, a file that fails has to fail each time,
 * also by itself.
 */
export function runTests(projects, { tries = 1, run = runVitest, tell = console.log } = {}) {
  const { files, isSound } = run(projects);
  const failing = files.filter(({ failed }) => failed > 0);
  const mayPass = failing.length <= MOST_ACCIDENTS;
  const last = files.map((file) => {
    let result = file;
    for (let left = tries - 1; mayPass && left > 0 && result.failed > 0; left -= 1) {
      [result = file] = run(projects, file.name).files;
      tell(`Tried again: ${file.name}, which has ${result.failed > 0 ? 'failed' : 'passed'}`);
    }
    return result;
  });
  const sum = (what) => last.reduce((total, file) => total + file[what], 0);
  // A failure that no file owns, for example of the browser, or a promise that nobody waited for.
  const unowned = !isSound && failing.length === 0 ? 1 : 0;
  return { passed: sum('passed'), failed: sum('failed') + unowned };
}

function runVitest(projects, ...only) {
  const report = join(root, 'dist', '.steps', `${projects[0]}-report.json`);
  const chosen = projects.flatMap((project) => ['--project', project]);
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  rmSync(report, { force: true });
  const { status } = spawnSync(join(root, 'node_modules/.bin/vitest'), ['run', ...only, ...chosen, ...reporters], {
    cwd: root,
    stdio: 'inherit',
    // The build, which runs before, leaves this process with the customers' one, in which views can't be tested.
    env: { ...process.env, NODE_ENV: 'test' },
  });
  return { files: readReport(report), isSound: status === 0 };
}

function readReport(report) {
  let results;
  try {
    results = JSON.parse(readFileSync(report, 'utf8')).testResults;
  } catch {
    // It ended before it could tell: its status says so.
    return [];
  }
  return results.map(({ name, status, assertionResults }) => {
    const count = (wanted) => assertionResults.filter((test) => test.status === wanted).length;
    // The tests of a file that can't be loaded count as none.
    const failed = status === 'failed' ? Math.max(1, count('failed')) : 0;
    return { name: relative(root, name), passed: count('passed'), failed };
  });
}
