import { expect, test } from 'vitest';
import { move, receive, restingAt, type SearchState, showText, write } from './searchState.ts';

const towns = ['Mallow', 'Mallow East', 'Little Mallow'];
type Step = (state: SearchState) => SearchState;
const type =
  (text: string, found = towns): Step =>
  (state) =>
    receive(write(state, text), found);
const down: Step = (state) => move(state, 1, towns.length);
const up: Step = (state) => move(state, -1, towns.length);

test.for<[string, Step[], object]>([
  ['a suggestion completes the text', [type('ma')], { text: 'mallow', completedFrom: 2 }],
  ['but not when letters are taken away', [type('mal'), type('ma')], { text: 'ma' }],
  ['nor when it begins in another way', [type('low')], { text: 'low' }],
  ['the first one then stands behind the text', [type('low'), down], { text: 'low', floating: 'Mallow' }],
  ['another one takes its place', [type('ma'), down], { text: 'Mallow East' }],
  ['and the text comes back', [type('ma'), down, up], { text: 'mallow', completedFrom: 2 }],
  ['the first key opens', [down], { text: '' }],
  ['the next one goes to the first', [down, up], { text: 'Mallow' }],
  ['the last one stays', [down, down, down, down, down, down], { text: 'Little Mallow' }],
])('%s', ([, steps, shown]) => {
  const state = steps.reduce((before, step) => step(before), restingAt(''));
  expect(showText(state, towns)).toEqual(shown);
});
