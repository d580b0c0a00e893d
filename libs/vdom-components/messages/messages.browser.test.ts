/*
 * Renders field messages and the banner into a real page and reads the results back from the DOM.
 * The banner test controls when exit animations end, so that it can look at the state during an
 * animation and after it. Its steps build on each other: each call of show changes what the
 * previous one left on the page.
 */
import { createElement, render } from 'preact';
import { expect, test, vi } from 'vitest';
import { EnvironmentProvider } from '../environment/index.ts';
import { act, useProbe } from '../hooks/probe.testing.ts';
import { componentTextsId, loadComponentTexts } from '../translationBundle/index.ts';
import { ComponentMessageContainer, type FieldMessage, MessageBanner, MessagesContext } from './index.ts';

const page = useProbe();
const texts = await loadComponentTexts(null);
const environment = { translations: { [componentTextsId]: texts } };

test('a field shows each message with its icon, and treats one without a severity as an error', () => {
  const show = (messages: readonly FieldMessage[]) =>
    act(() => render(createElement(ComponentMessageContainer, { messages }), page.host));
  const read = () =>
    [...page.host.querySelectorAll('[role=alert]')].map(({ className, textContent }) => [
      className.replace('kx-component-message', '').trim(),
      textContent,
    ]);
  show([{ severity: 'warning', detail: 'Old' }, { detail: 'Wrong' }, { severity: 'none', detail: 'Note' }]);
  expect(read()).toEqual([
    ['kx-c-messageinline-warning', 'Old'],
    ['kx-c-messageinline-error', 'Wrong'],
    ['', 'Note'],
  ]);
  // The message with severity "none" gets neither a style class nor an icon, so three messages
  // have two icons.
  expect(page.host.querySelectorAll('svg')).toHaveLength(2);
  show([{ detail: 'Wrong' }]);
  expect(read()).toEqual([['kx-c-messageinline-error', 'Wrong']]);
});

test('closed messages stay in the banner until their animations end, and keep the page busy', async () => {
  // A set merges equal descriptions, so two messages that leave together show up as one entry.
  const busy = new Set<string>();
  const addBusyState = (description: string) => {
    busy.add(description);
    return () => void busy.delete(description);
  };
  let endAnimations = () => {};
  const startAnimation = () =>
    new Promise<boolean>((resolve) => {
      // Each new animation wraps the function that ends the earlier ones, so a single call ends
      // them all. Resolving a promise again has no effect, which makes leftovers from earlier
      // steps harmless.
      const endEarlier = endAnimations;
      // The last one ends first.
      endAnimations = () => {
        resolve(true);
        endEarlier();
      };
    });
  const show = (keys: readonly number[]) => {
    const data = keys.map((key) => ({ key, data: { summary: `Message ${key}` } }));
    const banner = createElement(MessageBanner, { data, animations: { exit: 'fade' }, startAnimation });
    const inContext = createElement(MessagesContext.Provider, { value: { addBusyState }, children: banner });
    act(() => render(createElement(EnvironmentProvider, { environment }, inContext), page.host));
  };
  const read = () => [...page.host.querySelectorAll('[role=heading]')].map(({ textContent }) => textContent);
  show([1, 2, 3]);
  // This is the close button of message 1, which is about to leave.
  page.host.querySelector('button')?.focus();
  show([3]);
  expect([read(), [...busy]]).toEqual([
    ['Message 1', 'Message 2', 'Message 3'],
    ['performing message animation - exit'],
  ]);
  // Message 2 ends first and becomes inert. When message 1 then gives up the focus, it skips
  // message 2 and goes to the button of message 3.
  endAnimations();
  await vi.waitFor(() => expect(read()).toEqual(['Message 3']));
  expect([busy.size, document.activeElement]).toEqual([0, page.host.querySelector('button')]);
  show([]);
  endAnimations();
  await vi.waitFor(() => expect(read()).toEqual([]));
  // No button is left after the last message, so the banner takes the focus itself.
  expect(document.activeElement?.className).toBe('kx-message-banner');
});
