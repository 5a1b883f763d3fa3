/*
 * Pins down how stored values are read, copied and written as text. The readers are tried on fixed
 * tables, `clone` on random JSON as well, and `canonicalJson` on exact texts, since its output
 * must be the same for equal content.
 */
import fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { bool, canonicalJson, clone, int01, isEmptySlot, num, ownMember } from './json';

describe('value readers', () => {
  it.each([
    [8, 8],
    [' 1.5e1 ', 15],
    [true, 1],
    [false, 0],
    [0, 0],
    ['', null],
    ['abc', null],
    [null, null],
    [undefined, null],
    [{}, null],
    [[3], null],
    [Number.POSITIVE_INFINITY, null],
    ['Infinity', null],
  ])('reads %j as the number %j', (value, number) => {
    expect(num(value)).toBe(number);
  });

  it('tells a set flag from a stored one', () => {
    // `bool` accepts just `true`, 1 and "1", so 2 and "true" count as unset.
    expect([true, 1, '1', 2, 'true', '0', 0, '', null].map(bool)).toEqual([
      ...[true, true, true],
      ...[false, false, false, false, false, false],
    ]);
    // `int01` goes by truthiness instead: "0" and an empty list give 1 here, though `bool` reads
    // "0" as false.
    expect([true, '0', [], 2, false, 0, '', null, undefined].map(int01)).toEqual([1, 1, 1, 1, 0, 0, 0, 0, 0]);
  });

  it('counts only what says nothing as an empty slot', () => {
    expect([undefined, null, [], {}].every(isEmptySlot)).toBe(true);
    expect(['', 0, false, [null], { a: null }].some(isEmptySlot)).toBe(false);
  });

  it('finds only what a record holds itself', () => {
    expect(ownMember({}, 'constructor')).toBeUndefined();
    expect(ownMember({}, '__proto__')).toBeUndefined();
    // `JSON.parse` makes `__proto__` an own member, which an object literal would not.
    expect(ownMember(JSON.parse('{"__proto__":1}'), '__proto__')).toBe(1);
  });
});

describe('clone', () => {
  it('copies every JSON value, its member order and a member named __proto__', () => {
    fc.assert(
      fc.property(fc.json(), (text) => {
        const value = JSON.parse(text);
        // Comparing texts also checks the order of members, which `toEqual` would overlook.
        expect(JSON.stringify(clone(value))).toBe(JSON.stringify(value));
      }),
    );
    const hostile = JSON.parse('{"a":{"__proto__":{"polluted":true}}}');
    const copy = clone(hostile);
    expect(JSON.stringify(copy)).toBe('{"a":{"__proto__":{"polluted":true}}}');
    // Had the copy assigned `__proto__` through its setter, `polluted` would be found here by
    // inheritance.
    expect(copy.a.polluted).toBeUndefined();
    expect(copy.a).not.toBe(hostile.a);
  });
});

describe('canonicalJson', () => {
  it('sorts the members of every record and keeps the order of a list', () => {
    // Names sort by code unit, so "Z" precedes "b"; the undefined member vanishes and -0 is
    // written as 0.
    expect(canonicalJson({ b: [{ d: 1, c: -0 }], a: undefined, Z: 'é/"' })).toBe('{"Z":"é/\\"","b":[{"c":0,"d":1}]}');
    expect(canonicalJson([1, 2])).not.toBe(canonicalJson([2, 1]));
    expect(canonicalJson([undefined, Number.NaN, 1e21, 1.5e-7])).toBe('[null,"NaN",1e+21,1.5e-7]');
    expect(canonicalJson(undefined)).toBe('null');
  });
});
