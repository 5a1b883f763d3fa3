/*
 * Runs the code that a plugin has rewritten instead of comparing its text, and compares a filtered
 * icon sheet with the exact rules that should remain. A fake `require` records which modules are
 * loaded, and when.
 */
import { expect, test, vi } from 'vitest';
import { lazyNodeModules, withIconsOf } from './plugins.mjs';

test("each of Node's modules is loaded where it is first used", () => {
  const { code } = lazyNodeModules.renderChunk(`let node_path = require("node:path");
let node_events = require("node:events");
let node_os = require("node:os");
node_os = { default: node_os };
exports.join = () => (0, node_path.join)("a", node_os.default.sep);
exports.listen = () => new node_events.EventEmitter();`);
  const modules = {
    'node:path': { join: (...parts) => parts.join('/') },
    'node:events': { EventEmitter: Map },
    'node:os': { sep: 'b' },
  };
  const load = vi.fn((name) => modules[name]);
  const built = {};
  new Function('require', 'exports', code)(load, built);
  // Only node_os is loaded at the start, because it is reassigned to a wrapper and so keeps its
  // plain `let`.
  expect(load.mock.calls).toEqual([['node:os']]);

  // Two calls add one load of node:path, since the first result is kept.
  expect([built.join(), built.join()]).toEqual(['a/b', 'a/b']);
  expect(load.mock.calls).toEqual([['node:os'], ['node:path']]);
  expect(built.listen()).toBeInstanceOf(Map);
});

test('the sheet keeps each icon that the code names, by any of its names', () => {
  const rule = (names, sign) => `${names.map((name) => `.fa-${name}`).join(',\n')} {\n  --fa: "${sign}";\n}\n\n`;
  const look = '.fa-solid,\n.fa-regular {\n  --_fa-family: x;\n}\n\n';
  const used = [rule(['xmark', 'close'], '1'), rule(['circle-check'], '2'), rule(['adjust'], '3')];
  // Names count whole: circle-check in the code keeps neither check-double nor circle.
  const others = [rule(['check-double'], '4'), rule(['wand', 'circle'], '5')];
  const code = `<Icon name="close" /> const icons = ['circle-check']; <i className="fa-solid fa-adjust" />`;
  // The `look` rule survives because it sets no `--fa:`, so it isn't taken for an icon's rule.
  expect(withIconsOf(code, [look, others[0], ...used, others[1]].join(''))).toBe([look, ...used].join(''));
});
