/*
 * Checks how defaults are collected from metadata, copied or frozen, and combined with those that
 * a class supplies at run time. Identity matters here as much as content: an unfrozen record is
 * handed out as a copy, a frozen one is shared.
 */
import { expect, test } from 'vitest';
import { DefaultsUtils } from '../../ids/kxdefaultsutils.ts';
import { MetadataUtils } from '../../ids/kxmetadatautils.ts';

const { deepFreeze, getDefaultValue, getDefaultValues } = MetadataUtils;

test('collects the default of a record from its members', () => {
  const options = { properties: { size: { value: 5 }, place: { properties: { x: { value: 1 }, y: {} } }, none: {} } };
  expect(getDefaultValue(options)).toEqual({ size: 5, place: { x: 1 } });
  // The collected record is stored in the metadata on first use. `y` and `none` have no default,
  // so they are left out instead of appearing as undefined.
  expect(options).toHaveProperty('value', { size: 5, place: { x: 1 } });
  expect(getDefaultValues({ options, other: {} })).toEqual({ options: { size: 5, place: { x: 1 } } });
  expect(getDefaultValues({ other: {} })).toBeUndefined();
});

test('returns a default as a copy that can be modified, or frozen and shared', () => {
  const list = { value: [1] };
  const record = { value: { rows: [{ id: 1 }] } };
  const copy = getDefaultValue(record);
  expect(copy).toEqual(record.value);
  expect(copy).not.toBe(record.value);
  expect(Object.isFrozen(copy)).toBe(false);
  // Records are frozen in place, so this is the same object, now with a frozen copy of the array
  // in `rows`.
  expect(getDefaultValue(record, true)).toBe(record.value);
  expect(Object.isFrozen(record.value.rows[0])).toBe(true);
  expect([getDefaultValue(list), getDefaultValue(list, true)].map(Object.isFrozen)).toEqual([false, true]);
  // An array is copied before it is frozen, so the one in the metadata can still change.
  expect(Object.isFrozen(list.value)).toBe(false);
});

test('freezes neither class instances nor virtual-DOM nodes', () => {
  // A symbol as `constructor` or a member `$$typeof` marks a virtual-DOM node.
  const holder = { date: new Date(5), node: { type: 'p', constructor: Symbol('node') }, other: { $$typeof: 1 } };
  expect(deepFreeze(holder)).toBe(holder);
  expect([holder, holder.date, holder.node, holder.other].map(Object.isFrozen)).toEqual([true, false, false, false]);
});

test('adds the run-time defaults of a class to those of its metadata', () => {
  const Component = Object.assign(class {}, { getDynamicDefaults: () => ({ size: 9, theme: { name: 'dark' } }) });
  const metadata = { properties: { size: { value: 5 }, rows: { value: [1] } } };
  const defaults = DefaultsUtils.getDefaults(Component, metadata, true);
  // The run-time size 9 loses to the 5 from the metadata. `theme` has no value yet, so it is
  // added.
  expect([defaults.size, defaults.rows, defaults.theme]).toEqual([5, [1], { name: 'dark' }]);
  // The record is kept per class, so the first call decides about freezing and later arguments
  // have no effect.
  expect(DefaultsUtils.getDefaults(Component, metadata)).toBe(defaults);
  // Defaults from the metadata are inherited, so only the run-time ones are own members.
  expect(Object.keys(defaults)).toEqual(['theme']);
  expect(Object.isFrozen(DefaultsUtils.getFrozenDefault('theme', Component, metadata))).toBe(true);
});

test('uses a class of defaults instead of those that the properties declare', () => {
  class Defaults {
    /**
     * A getter sits on the prototype, so it is found only because the defaults inherit from an
     * instance.
     */
    get size() {
      return 7;
    }
  }
  const metadata = { properties: { size: { value: 5 } }, extension: { _DEFAULTS: Defaults } };
  // Each `class {}` is a new key, so no record kept for another class is returned.
  expect(DefaultsUtils.getDefaults(class {}, metadata).size).toBe(7);
  expect(DefaultsUtils.getStaticDefaults(class {}, undefined)).toBeUndefined();
});
