/*
 * Checks what redactPaths makes of single lines of text, with three tables whose cases share no
 * state. The first pairs a text with its exact output, for file paths, stack frames, URLs, links
 * without slashes and addresses. The second holds texts that use the same characters and must come
 * back unchanged. The third repeats a short unit into a very long line and bounds the time that
 * one call takes.
 */
import { describe, expect, it } from 'vitest';
import { redactPaths } from './redact-paths';

describe('redactPaths', () => {
  it.each([
    // File paths end where their names do, whatever spaces and apostrophes those hold.
    [
      "ENOENT: no such file or directory, open '/home/user/Music/Eagle's Wings.mp3'",
      'ENOENT: no such file or directory, open <path>',
    ],
    ['failed at /home/user/My Music/Song.mp4 after 3 tries', 'failed at <path> after 3 tries'],
    ['ENOENT failed at /var/tmp/x after 3 tries', 'ENOENT failed at <path> after 3 tries'],
    ["C:\\Users\\user\\Music\\Kids' Songs\\Track 1.mp3", '<path>'],
    ["cannot read /home/user/Kids' Songs/stems", 'cannot read <path>'],
    ["cannot decode /home/user/Music/'Tis Sweet.mp3", 'cannot decode <path>'],
    ["cannot decode /home/user/Music/Oceans 'Live'.mp3", 'cannot decode <path>'],
    ["failed at /tmp/x for 'Live', retrying", "failed at <path> for 'Live', retrying"],
    ["rename '/a/x'->'/b/y' failed", 'rename <path>-><path> failed'],
    ["open '/home/user/Music/Don't", "open '<path>"],
    ["saved /tmp/x as 'backup.txt'", "saved <path> as 'backup.txt'"],
    ["retrying 'cannot decode /home/user/Grace.mp3' after /retry", "retrying 'cannot decode <path>' after <path>"],
    ['open "/home/user/My Song"; next', 'open <path>; next'],
    ['failed (/tmp/x) twice', 'failed (<path> twice'],
    ['🎵 𝐀: cannot read /home/🎵/x.mp3 😀', '🎵 𝐀: cannot read <path> 😀'],
    ['reason:C:\\Users\\user\\Music\\Song.mp4', 'reason:<path>'],
    ['path:~/Music/Kids%20Songs/My Song.mp3', 'path:~<path>'],
    ["open '\\\\server\\Our Media\\Song.mp4'", 'open <path>'],
    ['cannot read \\\\server\\Our Media\\Song.mp4', 'cannot read <path>'],
    [JSON.stringify({ path: '\\\\server\\Our Media\\Song.mp4' }), '{"path":<path>}'],
    [JSON.stringify({ body: 'Cannot read:\n/home/user/My Song.mp4' }), '{"body":"Cannot read:\\n<path>"}'],
    [JSON.stringify({ body: 'Cannot read:\nC:\\My Song.mp4' }), '{"body":"Cannot read:\\n<path>"}'],

    // What a developer needs of a path stays.
    ['SyntaxError in /home/user/app/main.bundle:10:5 failed', 'SyntaxError in <path>/main.bundle:10:5 failed'],
    ['at async /home/user/app/main.bundle:14:9', 'at async <path>/main.bundle:14:9'],
    ['    at run (file:///home/my user/app/main.js:14:9)\n    at x', '    at run (<path>/main.js:14:9)\n    at x'],
    ['at draw (http://shell.localhost/assets/page.js:7:3)', 'at draw (<path>/page.js:7:3)'],
    ['at http://shell.localhost/page.js:7:3', 'at <path>/page.js:7:3'],
    ['at load (C:\\My App\\main.js:1:2), see /log', 'at load (<path>/main.js:1:2), see <path>'],
    ['at node:internal/modules/loader:1105:14', 'at node:internal/modules/loader:1105:14'],

    // URLs keep scheme and host; a path of bare identifiers is the application's own.
    ['file:///home/user/Music/Song.mp4', 'file:///<path>'],
    ['file:///home', 'file:///<path>'],
    ['{"body":"Cannot read:\\nfile:///home/user"}', '{"body":"Cannot read:\\nfile:///<path>"}'],
    ['qxmedia://play/file_abc', 'qxmedia://play/file_abc'],
    ['qxmedia://play/file_abc.mp4', 'qxmedia://play/<path>'],
    ["cannot load 'qxmedia://play/file_abc'.", "cannot load 'qxmedia://play/file_abc'."],
    ['GET https://cdn.example/a/b.mp4?sig=x failed', 'GET https://cdn.example/<path> failed'],
    ['GET https://cdn.example?sig=x failed', 'GET https://cdn.example failed'],
    ['https://user:p@ss@cdn.example/opaque', 'https://cdn.example/<path>'],
    ['https://cdn.example?to=me@home.example', 'https://<path>'],
    ['url:https://cdn.example/a.b', 'url:https://cdn.example/<path>'],

    // Links without "//".
    ["open 'mailto:a.b@home.example?subject=Hi'.", "open 'mailto:<path>'."],
    ['{"body":"see \\"mailto:me@home.example\\" now"}', '{"body":"see \\"mailto:<path>\\" now"}'],
    ['mailto:me@home.example,/home/x', 'mailto:<path>,<path>'],
    ['mailto:me@home.example,C:\\x', 'mailto:<path>,<path>'],
    ['call tel:+1 (555) 123-4567.', 'call tel:<path>.'],
    ['call tel:+15551234567 1700000000', 'call tel:<path> 1700000000'],
    ['open ms-settings:account?token=abc', 'open ms-settings:<path>'],

    // Addresses.
    ['\\nme@home.example, "you+tag@mail.home.example"!', '\\n<email>, "<email>"!'],
    ["to o'neil@home.example or jörg@bücher.example.", 'to <email> or <email>.'],
    ['me@2x.example', '<email>'],
  ])('%s', (text, written) => {
    // The whole string is compared, so quotes and punctuation around a path count as well. In
    // "open '/home/user/Music/Don't" the quotation never closes, so the bare path is taken from
    // its slash and the opening quote stays.
    expect(redactPaths(text)).toBe(written);
  });

  it.each([
    '',
    'a 3/4 time signature',
    'on / off',
    "the setting 'playback.outputWindowMode' is unset",
    "Unexpected token '<'",
    'Should we retry cloud:pull? status:ok? retry',
    'pl:validate, net::ERR_FAILED, localhost:8080, gain:+6dB, progress:50%, slide:#3, key:F#m',
    'react@19.3.1, needs:@dnd-kit/core, ipc:pl:validate?id=3, drift:+0.0012s, title:"Grace"@120bpm',
    'logo@2x.png',
  ])('leaves alone: %s', (text) => {
    expect(redactPaths(text)).toBe(text);
  });

  // Each unit gives a rule a new place to start again and again. With "/a " there is a root every
  // three characters, so a rule that read on to the end of the line from each root would take time
  // that grows with the square of the length.
  it.each([
    ['slashes', '/'],
    ['backslashes', '\\'],
    ['rooted paths', '/a '],
    ['frames that never end', 'at /a/b '],
    ['disk addresses in brackets', '(file:///a/b.mp3) '],
    ['quotations that never close', "x'C:/a\n"],
    ['opening apostrophes', "/a 'b"],
    ['scheme-like words', 'a-b.'],
    ['labels', 'ab:'],
    ['address-like words', 'a@b.c-'],
  ])('reads a long line of %s in linear time', (_, unit) => {
    const timeOf = (length: number) => {
      // The division may leave a fraction, which repeat drops: 200,000 characters of a
      // three-character unit become 66,666 repeats, or 199,998 characters.
      const text = unit.repeat(length / unit.length);
      const start = performance.now();
      redactPaths(text);
      return performance.now() - start;
    };
    // The result is dropped: this shorter run takes one-time costs, such as compiling the
    // patterns, out of the measured one.
    timeOf(10_000);
    // A fixed limit, not a ratio of the two runs, which would waver with small timings. Reading on
    // to the end from each of 66,666 roots would be some 6.7 billion character steps, against
    // about 200,000 for a single pass.
    expect(timeOf(200_000)).toBeLessThan(2_000);
  });
});
