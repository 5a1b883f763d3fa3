/*
 * Checks how runTests tries failing files again and adds up the counts, with a fake `run` in place
 * of Vitest. The fake gives the first report when no file is named, then one prepared result for
 * each further try, and notes which file was asked for.
 */
import { expect, it } from 'vitest';
import { runTests } from './tests.mjs';

const passes = (name) => ({ name, passed: 3, failed: 0 });
const fails = (name) => ({ name, passed: 2, failed: 1 });
/**
 * Nine failing files exceed the limit of five, so none is tried again: 9 × 2 passed, 9 × 1 failed.
 */
const many = Array.from({ length: 9 }, (_, at) => fails(`${at}`));

it.each([
  ['one that fails once', [passes('a'), fails('b')], [passes('b')], { passed: 6, failed: 0 }, ['b']],
  [
    'one that fails each time',
    [passes('a'), fails('b')],
    [fails('b'), fails('b')],
    { passed: 5, failed: 1 },
    ['b', 'b'],
  ],
  ['one that can’t even be run again', [fails('b')], [], { passed: 2, failed: 1 }, ['b', 'b']],
  ['what is broken everywhere', many, [], { passed: 18, failed: 9 }, []],
])('gives %s as many tries as may help', (_, first, later, counts, triedAgain) => {
  const tried = [];
  const run = (_projects, name) => {
    if (!name) return { files: first, isSound: false };
    tried.push(name);
    const next = later.shift();
    // With no result left the report is empty, and runTests then keeps the file's earlier failure.
    return { files: next ? [next] : [], isSound: !next?.failed };
  };
  expect(runTests(['whole'], { tries: 3, run, tell: () => undefined })).toEqual(counts);
  expect(tried).toEqual(triedAgain);
});

it('has failed with a failure that no file owns', () => {
  const run = () => ({ files: [passes('a')], isSound: false });
  expect(runTests(['unit'], { run })).toEqual({ passed: 3, failed: 1 });
});
