/*
 * Runs sequences of key and typing steps through the state functions and compares what the field
 * would show. Every case starts closed and empty, and each step receives the state that the
 * previous one returned. The towns are never filtered, so the first suggestion is Mallow whatever
 * is typed.
 */
import { expect, test } from 'vitest';
import { closedState, getShownText, moveFocus, receiveSuggestions, type SearchState, typeText } from './searchState.ts';

const towns = ['Mallow', 'Mallow East', 'Little Mallow'];
type Step = (state: SearchState) => SearchState;
/**
 * typeText must run first: it clears the focus and decides whether completion is allowed, which
 * receiveSuggestions then reads.
 */
const type =
  (text: string, suggestions = towns): Step =>
  (state) =>
    receiveSuggestions(typeText(state, text), suggestions);
const down: Step = (state) => moveFocus(state, 1, towns.length);
/**
 * Without a focused suggestion, this also lands on the first one: -1 - 1 gives -2, which moveFocus
 * raises to 0.
 */
const up: Step = (state) => moveFocus(state, -1, towns.length);

test.for<[string, Step[], object]>([
  ['a suggestion completes the text', [type('ma')], { text: 'mallow', completedFrom: 2 }],
  ['deleting letters does not complete the text', [type('mal'), type('ma')], { text: 'ma' }],
  ['a suggestion that begins differently does not complete the text', [type('low')], { text: 'low' }],
  [
    'a focused suggestion that begins differently is shown after the text',
    [type('low'), down],
    { text: 'low', floating: 'Mallow' },
  ],
  ['moving down replaces the text with the next suggestion', [type('ma'), down], { text: 'Mallow East' }],
  ['moving up again restores the completed text', [type('ma'), down, up], { text: 'mallow', completedFrom: 2 }],
  ['the first arrow key only opens the suggestions', [down], { text: '' }],
  ['the second arrow key moves to the first suggestion', [down, up], { text: 'Mallow' }],
  ['moving down stops at the last suggestion', [down, down, down, down, down, down], { text: 'Little Mallow' }],
])('search field: %s', ([, steps, expected]) => {
  const state = steps.reduce((previous, step) => step(previous), closedState(''));
  expect(getShownText(state, towns)).toEqual(expected);
});
