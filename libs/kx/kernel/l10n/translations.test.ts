/*
 * Checks how placeholders are filled and how dotted keys are looked up in nested groups. Lookups
 * use the bundle that a test has set, which is unset after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { Translations } from '../../ids/kxtranslation.ts';

afterEach(() => Translations.setBundle(undefined));

// A missing parameter gives "null", but one that is present and undefined gives an empty text. In
// `{ 0}`, the space ends the key before it has begun, so nothing is inserted. Escaping the space
// in `{a$ b}` doesn't help, and the key is still `a`.
test.each([
  ['Hello {0}', ['World'], 'Hello World'],
  ['Hello {0}', [], 'Hello null'],
  ['{first} {last}', { first: 'Ann' }, 'Ann null'],
  ['{0}, {1,number} and {2 of them}', [0.1, 3, undefined], '0.1, 3 and '],
  ['{toString}', {}, 'null'],
  ['{ 0}{}', ['lost'], ''],
  ['{{0}}', ['once'], 'once'],
  ['Cost $$5', [], 'Cost $5'],
  [`a$[b$] \${c}`, [], 'a[b] {c'],
  ['{a$ b}', { 'a b': 'no', a: 'yes' }, 'yes'],
  ['x[[ dropped {0}]]y', [1], 'xy'],
  ['[optional] [{0}]', ['part'], 'optional part'],
  [undefined, [], ''],
  ['none {0}', null, 'none null'],
])('fills %j with %j: %j', (pattern, parameters, expected) => {
  expect(Translations.applyParameters(pattern, parameters)).toBe(expected);
});

// Parameters can be passed singly, as an array or as a record. A key that leads to a group gives
// an empty text, and an unknown key is returned without filling its placeholders.
test('finds a text in nested groups, and returns the key if there is none', () => {
  Translations.setBundle({ labels: { save: 'Save', more: { rows: '{0} of {1}', named: '{count} rows' } } });
  expect([
    Translations.getTranslatedString('labels.save'),
    Translations.getTranslatedString('labels.more.rows', 3, 9),
    Translations.getTranslatedString('labels.more.rows', [3, 9]),
    Translations.getTranslatedString('labels.more.rows', 3),
    Translations.getTranslatedString('labels.more.named', { count: 3 }),
    Translations.getTranslatedString('labels.more'),
    Translations.getTranslatedString('labels.{0}$', 3),
    Translations.getTranslatedString('labels.save.length'),
  ]).toEqual(['Save', '3 of 9', '3 of 9', '3 of null', '3 rows', '', 'labels.{0}$', 'labels.save.length']);
});

// `getResource` returns the group itself, so writing to it changes later lookups, unlike the copy
// for components.
test('finds a text that was written into a group', () => {
  Translations.setBundle({ labels: { save: 'Save' } });
  const copy = Translations.getComponentTranslations('labels');
  Object.assign(Translations.getResource('labels') ?? {}, { save: 'Keep' });
  expect(Translations.getTranslatedString('labels.save')).toBe('Keep');
  expect(copy).toEqual({ save: 'Save' });
  expect(Translations.getComponentTranslations('none')).toEqual({});
});

// Callers may write to a returned group, so an inherited one would let them change the prototype
// of all objects.
test('never returns inherited members of objects', () => {
  Translations.setBundle({ labels: {} });
  const keys = ['__proto__', 'constructor.prototype', 'labels.__proto__'];
  expect(keys.map((key) => Translations.getResource(key))).toEqual([undefined, undefined, undefined]);
});
