/*
 * Three tables of cases pin down how messages are built from input, which payloads count as valid,
 * and what is read aloud for a payload. The cases share a few sample parts, and some invalid ones
 * override a single member of such a part, so that only this member can be the cause.
 */
import { expect, it } from 'vitest';
import { englishStrings } from '../sdk/strings.ts';
import { type ChatMessage, completeMessage, type MessageInput, type Payload } from './messages.ts';
import { speechTextOf } from './speechText.ts';
import { isValidMessage } from './validation.ts';

const field = { displayType: 'text', label: 'City', value: 'Bonn' } as const;
const link = { displayType: 'link', label: 'Map', value: 'https://maps.test' } as const;
const action = { type: 'postback', label: 'Yes', postback: 1 } as const;
/**
 * The rows also serve as forms in the cases below, because a form is a row with an optional title.
 */
const table = { headings: [{ label: 'A' }], rows: [{ fields: [field, link] }] };

// The empty label of the postback wins over the text "Yes", because only the presence of a label
// counts. The last input has no type of its own, so it is taken for a finished message and
// returned as it is.
it.each<[MessageInput, object]>([
  ['Hi', { messagePayload: { text: 'Hi', type: 'text' }, sdkMetadata: { speechId: 's1' } }],
  [
    { type: 'postback', label: '', text: 'Yes', postback: 7 },
    { messagePayload: { text: '', postback: 7, type: 'postback' } },
  ],
  [
    { type: 'location', location: { latitude: 0, longitude: 0 } },
    { messagePayload: { type: 'location', location: { latitude: 0, longitude: 0 } } },
  ],
  [{ messagePayload: { type: 'closeSession' } }, { messagePayload: { type: 'closeSession' } }],
])('builds a complete message from %j', (input, message) => {
  // Every case passes the speech ID, but only the plain string may keep it: unexpected metadata
  // would break the equality.
  expect(completeMessage(input, 's1')).toEqual(message);
});

// Zero is a valid coordinate, while a missing longitude is not. Errors in nested parts, such as
// the empty label of a card's action, make the whole message invalid. A missing payload must give
// false instead of an exception.
it.each([
  [true, { type: 'text', text: 'Hi', actions: [action] }],
  [false, { type: 'text', text: '' }],
  [false, { type: 'text', text: 'Hi', globalActions: [{ type: 'postback', label: 5 }] }],
  [false, { type: 'postback', text: 'Yes', postback: 0 }],
  [true, { type: 'location', location: { latitude: 0, longitude: 0 } }],
  [false, { type: 'location', location: { latitude: 0 } }],
  [false, { type: 'attachment', attachment: { type: 'image' } }],
  [true, { type: 'card', layout: 'vertical', cards: [{ title: 'A', actions: [action] }] }],
  [false, { type: 'card', layout: 'vertical', cards: [{ title: 'A', actions: [{ ...action, label: '' }] }] }],
  [false, { type: 'card', layout: 'vertical' }],
  [true, { type: 'table', ...table }],
  [false, { type: 'table', ...table, rows: [{ fields: [{ ...field, displayType: 'image' }] }] }],
  [false, { type: 'form', forms: table.rows, formColumns: 3 }],
  [true, { type: 'tableForm', ...table, forms: table.rows, formColumns: 2 }],
  [false, { type: 'raw', payload: {} }],
  [false, { text: 'Hi' }],
  [false, undefined],
])('isValidMessage returns %j for %j', (isValid, messagePayload) => {
  expect(isValidMessage({ messagePayload })).toBe(isValid);
});

// Parts are joined by "; ", without markup and with character references decoded: "&#62;" becomes
// ">" and "&#x26;" becomes "&". In the table form, the row and the form with the same index share
// "Item 1", and the heading "A" is not read.
it.each<[Payload, string]>([
  [
    { type: 'text', text: '<b>5 &#62; 4</b> &#x26; more', headerText: 'Sum', actions: [action], footerText: 'Ok?' },
    'Sum; 5 > 4 & more; Yes; Ok?',
  ],
  [{ type: 'attachment', attachment: { type: 'image', url: 'x' } }, 'Image attachment'],
  [{ type: 'location', location: { latitude: 1.5, longitude: 2, title: 'Home' } }, 'Home; 1.5,2'],
  [
    {
      type: 'card',
      layout: 'vertical',
      cards: [
        { title: 'A', actions: [action] },
        { title: 'B', description: 'b' },
      ],
    },
    'Card 1: A; Yes; Card 2: B; b',
  ],
  [
    {
      type: 'tableForm',
      headings: [{ label: 'A' }],
      rows: [{ fields: [link] }],
      forms: [{ fields: [field] }],
      formColumns: 1,
    },
    'Item 1: Map: Click on the highlighted text to open Link for Map; City: Bonn',
  ],
  [{ type: 'raw', payload: 1 }, ''],
])('returns the text to read aloud for %j', (messagePayload, text) => {
  const message: ChatMessage = { messagePayload };
  expect(speechTextOf(message, englishStrings)).toBe(text);
});
