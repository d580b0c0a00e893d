/*
 * Tests the cache, the copying and merging of option trees, and the recognition of browsers,
 * without rendering anything. The cases for `JsonUtils` pin down two things: what a result
 * contains, and which objects it may share with its sources. That's why they check the inputs
 * again after the call. The cases for `Agent` set a description on the class itself, so they must
 * reset it after each test.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { CSSStyle } from '../style/cssStyle.ts';
import { Agent, type AgentDescription } from './agent.ts';
import { Cache } from './cache.ts';
import { JsonUtils } from './jsonUtils.ts';

// The second write of "a" makes it newer than "b" and "c". Both of these are gone at the end, not
// just one of them.
it('drops the values that were written longest ago', () => {
  const cache = new Cache<string, number>(3, 1);
  for (const key of ['a', 'b', 'c', 'a', 'd']) cache.put(key, 1);
  // Stored values are 1, which is truthy, so the result of `get` can serve as the filter.
  expect(['a', 'b', 'c', 'd'].filter((key) => cache.get(key))).toEqual(['a', 'd']);
});

describe('JsonUtils', () => {
  const converter = { format: () => 'formatted' };
  const ready = Promise.resolve();

  it("copies a tree, except for values that wouldn't work as copies", () => {
    const style = new CSSStyle('color: red');
    const tree = {
      at: new Date(5),
      list: [{ a: 1 }],
      label: { converter, style },
      ready,
      _widgetConstructor: converter,
    };
    // The third argument has the shape of the tree. `true` marks a value that is handed over as it
    // is instead of being copied.
    const copy = JsonUtils.clone(tree, undefined, { label: { converter: true } });
    // The date has become its time in milliseconds, 5.
    expect(copy).toEqual({ ...tree, at: 5 });
    expect([copy.label.converter, copy.ready, copy._widgetConstructor]).toEqual([converter, ready, converter]);
    // `toEqual` would also accept a copy with the same function. Only `toBe` proves that it's the
    // same object.
    expect(copy.label.converter).toBe(converter);
    expect(copy.list[0]).not.toBe(tree.list[0]);
    expect(copy.label.style).not.toBe(style);
  });

  // Overrides win, but `undefined` and `null` count as missing. Groups are merged key by key,
  // whereas a list replaces the whole default: [3] over [1, 2] gives [3], not [3, 2].
  it.each([
    ['groups', { a: { b: 1 } }, { a: { b: 0, c: 2 }, d: [1, 2] }, { a: { b: 1, c: 2 }, d: [1, 2] }],
    ['lists', { d: [3] }, { d: [1, 2] }, { d: [3] }],
    ['missing values', { a: undefined, b: null }, { a: 1, b: 2 }, { a: 1, b: 2 }],
    ['a group for a plain value', { a: { b: 1 } }, { a: 'auto' }, { a: { b: 1 } }],
    ['nothing', undefined, { a: 1 }, { a: 1 }],
  ])('merges %s', (_, overrides, defaults, expected) => {
    expect(JsonUtils.merge(overrides, defaults)).toEqual(expected);
  });

  it('merges styles without changing those of the defaults', () => {
    const defaults = { text: new CSSStyle('color: red; font-size: 11px'), title: new CSSStyle('color: red') };
    // Styles can be overridden by CSS text or by an object. Either way, properties that aren't
    // mentioned keep their defaults, such as the font size of 11px.
    const merged = JsonUtils.merge({ text: 'color: blue', title: { fontSize: 14 } }, defaults);
    expect(String(merged.text)).toBe('color:#0000ff; font-size:11px; ');
    expect(String(merged.title)).toBe('color:#ff0000; font-size:14; ');
    expect(String(defaults.text)).toBe('color:#ff0000; font-size:11px; ');
  });

  it('never changes shared values', () => {
    const shared = { converter: { digits: 1 } };
    // Without the third argument, the converter would be merged like any other group.
    JsonUtils.merge({ converter: { digits: 2 } }, shared, { converter: true });
    expect(shared.converter.digits).toBe(1);
    // A row with this mark may supply overrides, and its nested groups are merged into new
    // objects. It may not be the defaults, nor be the result itself, which would happen if there
    // are no defaults.
    const row = { _plxNoClone: true, value: { low: 1 } };
    expect(JsonUtils.merge(row, { value: { high: 2 } }).value).toEqual({ low: 1, high: 2 });
    expect(row.value).toEqual({ low: 1 });
    expect(() => JsonUtils.merge({}, row)).toThrow('Do not merge');
    expect(() => JsonUtils.merge(row, undefined)).toThrow('Do not return');
  });

  it("doesn't let overrides change the prototype of objects", () => {
    // `JSON.parse` creates an own property named "__proto__", while an object literal would set
    // the prototype. A merge that followed this key would write to `Object.prototype`, and then
    // even `{}` would have the property.
    JsonUtils.merge(JSON.parse('{"__proto__": {"polluted": 1}}'), {});
    expect(Reflect.get({}, 'polluted')).toBeUndefined();
  });
});

describe('Agent', () => {
  afterEach(() => Agent.setAgentInfo(undefined));

  it.each<[string, AgentDescription, string, string, boolean]>([
    [
      'web view of an iPhone',
      { os: 'ios', browser: 'unknown', browserVersion: 0, engine: 'unknown' },
      'safari',
      'webkit',
      true,
    ],
    [
      'phone with Android',
      { os: 'android', browser: 'chrome', browserVersion: 130, engine: 'blink' },
      'chrome',
      'blink',
      true,
    ],
    [
      'PC with Edge',
      { os: 'windows', browser: 'edge-chromium', browserVersion: 130, engine: 'blink' },
      'chrome',
      'blink',
      false,
    ],
  ])('recognizes a %s', (_, description, browser, engine, isTouchDevice) => {
    Agent.setAgentInfo(description);
    // Edge counts as Chrome because they share an engine. On iOS the system is enough to tell the
    // browser and engine, even if both are unknown.
    expect([Agent.browser, Agent.engine, Agent.isTouchDevice(), Agent.deferAriaCreation()]).toEqual([
      browser,
      engine,
      isTouchDevice,
      !isTouchDevice,
    ]);
  });
});
