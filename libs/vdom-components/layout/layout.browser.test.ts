/*
 * Renders layout components in a page and compares the tag, the classes and the style attribute of
 * the element. Drawing is wrapped in act, so that effects such as the timer of LiveRegion have
 * started before the next step.
 */
import { type ComponentChild, createElement, render } from 'preact';
import { expect, test, vi } from 'vitest';
import { act, useProbe } from '../hooks/probe.testing.ts';
import { AspectRatio, Center, Flex, LiveRegion, Text, View } from './index.ts';

const page = useProbe();
const draw = (content: ComponentChild) => act(() => render(content, page.host));

const unit = 'var(--kx-c-PRIVATE-DO-NOT-USE-core-spacing-1x)';

// Center keeps its own justify although "start" is passed, while the passed width replaces its
// default. Text gets its variant and hyphens classes from its defaults.
test.each([
  ['Flex without props', createElement(Flex, {}), 'div', 'kx-flex', ''],
  ['Flex with gaps', createElement(Flex, { gap: ['1x', '2x'] }), 'div', 'kx-flex', `gap: ${unit} calc(2 * ${unit});`],
  [
    'Center',
    createElement(Center, { justify: 'start', width: '50%' }),
    'div',
    'kx-flex kx-align-center kx-justify-center',
    'width: 50%; height: 100%;',
  ],
  [
    'AspectRatio',
    createElement(AspectRatio, { ratio: '7/3' }),
    'div',
    'kx-aspect-ratio',
    '--kx-c-PRIVATE-DO-NOT-USE-aspect-ratio: 7/3;',
  ],
  [
    'Text',
    createElement(Text, { size: 'lg', weight: 'bold', truncation: 'ellipsis' }),
    'span',
    'kx-text kx-text-size-lg kx-text-weight-bold kx-text-variant-inherit kx-text-hyphens-auto kx-text-ellipsis',
    '',
  ],
  ['View', createElement(View, { as: 'section' }), 'section', '', 'box-sizing: border-box;'],
])('%s renders the expected element, classes and styles', (_name, content, tag, classes, style) => {
  draw(content);
  const element = page.host.firstElementChild;
  // Without styles, the attribute is missing and getAttribute returns null, hence the empty
  // string.
  expect([element?.localName, element?.className, element?.getAttribute('style') ?? '']).toEqual([tag, classes, style]);
});

test('a live region only announces a text that has stayed the same for 100 ms', () => {
  // Only timeouts are faked, so other ways of scheduling work still run.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    // "a" is replaced after 99 ms, which clears its timer. "ab" has also waited only 99 ms at the
    // second check, and appears 1 ms later.
    const events = [];
    for (const text of ['a', 'ab']) {
      draw(createElement(LiveRegion, { children: text }));
      act(() => void vi.advanceTimersByTime(99));
      events.push(page.host.textContent);
    }
    act(() => void vi.advanceTimersByTime(1));
    expect([...events, page.host.textContent]).toEqual(['', '', 'ab']);
  } finally {
    // Also runs if an expectation fails, so that later tests don't get the fake clock.
    vi.useRealTimers();
  }
});
