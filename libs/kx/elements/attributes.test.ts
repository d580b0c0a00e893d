/*
 * Checks the text conversions behind custom elements without creating an element: attribute texts
 * to typed values, type strings to sets of types, bindings to expressions, and names between their
 * spellings. Most cases are table rows, so a new rule usually needs only a new row.
 */
import { AttributeUtils, ElementUtils } from 'kxs/kxcustomelement-utils';
import { describe, expect, it } from 'vitest';

const parse = (type: string | undefined, text: string, attribute = 'size') =>
  AttributeUtils.parseAttributeValue('kx-box', attribute, text, type, 'one');

describe('the value of an attribute', () => {
  // A unique symbol can't be confused with a parsed value, not even with undefined or an empty
  // string.
  const fails = Symbol('fails');
  // Each row below lists its results in this order. The empty text gives 0 for a number and true
  // for a boolean, but fails for an object. With 'number|string' even '12' stays a string, and
  // with 'boolean|number' it fails instead of becoming 12.
  const texts = ['[1,2]', '{"a":1}', 'abc', 'true', '', '12'];
  it.each([
    ['string', texts],
    ['number', [fails, fails, fails, fails, 0, 12]],
    ['number|null', [fails, fails, fails, fails, 0, 12]],
    ['number|string', texts],
    ['boolean', [fails, fails, fails, true, true, fails]],
    ['boolean|number', [fails, fails, fails, true, true, fails]],
    ['Array<object>', [[1, 2], fails, fails, fails, fails, fails]],
    ['Array<string|number>|null', [[1, 2], fails, fails, fails, fails, fails]],
    ['object|null', [fails, { a: 1 }, fails, fails, fails, fails]],
    ['any', [[1, 2], { a: 1 }, 'abc', 'true', '', '12']],
    ['string|Array<string>', [[1, 2], '{"a":1}', 'abc', 'true', '', '12']],
    ['function', texts.map(() => fails)],
  ])('is parsed according to the type %s', (type, expected) => {
    // Catches errors per text, so that one row can mix failures and values.
    const parsed = texts.map((text) => {
      try {
        return parse(type, text);
      } catch {
        return fails;
      }
    });
    expect(parsed).toEqual(expected);
  });

  // The comparison with the attribute's own name ignores case, but 'False' is not accepted for
  // "false".
  it('is true for a boolean attribute that contains its own name, and false only for "false"', () => {
    expect(parse('boolean', 'DISABLED', 'disabled')).toBe(true);
    expect(parse('boolean', 'false')).toBe(false);
    expect(() => parse('boolean', 'False')).toThrow(
      "Unable to parse size='False' for kx-box with id 'one' to a boolean.",
    );
  });

  it('causes an error with the reason if the text is invalid', () => {
    expect(() => parse(undefined, 'a')).toThrow('This attribute only supports data bound values.');
    expect(() => parse('object', '{a:1}')).toThrow('Check the value for correct JSON syntax');
  });
});

it('parses a type that contains other types', () => {
  // Only the top level is counted: the array, the function and the last null make 3. The object
  // inside the array sets no flag of its own.
  expect(ElementUtils.getSupportedTypes('Array<object|null>|(a: string) => void|null')).toEqual({
    array: true,
    other: true,
    null: true,
    typeCount: 3,
  });
});

// Brackets alone don't make an expression: '[1, 2]' and JSON that ends in '}}' yield no expr, yet
// both are downstreamOnly. The inner brackets of 'a[0]' must survive.
it.each([
  ['{{ card.title }}', { expr: 'card.title', downstreamOnly: false }],
  [' [[a[0]]] ', { expr: 'a[0]', downstreamOnly: true }],
  ['[1, 2]', { downstreamOnly: true }],
  ['{"a": {"b": 1}}', { downstreamOnly: true }],
  ['', { downstreamOnly: false }],
])('finds the expression of %s', (text, info) => {
  expect(AttributeUtils.getExpressionInfo(text)).toEqual(info);
});

it('converts between names of properties, attributes and events', () => {
  expect(AttributeUtils.attributeToPropertyName('display-options.help-text')).toBe('displayOptions.helpText');
  expect(AttributeUtils.propertyNameToAttribute('displayOptions.helpText')).toBe('display-options.help-text');
  expect(AttributeUtils.eventTypeToEventListenerProperty('kxAction')).toBe('onKxAction');
  expect(AttributeUtils.eventListenerPropertyToEventType('onValueChanged')).toBe('valueChanged');
});

// A hyphen and lower case aren't enough, as 'kx-bind-text' and 'font-face' show.
it.each([
  ['kx-vkm-card', true],
  ['kx-bind-text', false],
  ['font-face', false],
  ['Kx-card', false],
  ['card', false],
])('recognizes whether %s can be a custom element', (name, expected) => {
  expect(ElementUtils.isValidCustomElementName(name)).toBe(expected);
});
