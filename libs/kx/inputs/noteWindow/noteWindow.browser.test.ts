/*
 * Tests the note window through real input fields: when it opens and closes, what it shows, and
 * how it is linked to the field for screen readers. The first field has only the hint of a
 * validator, the second also has a help instruction, and the button gives the focus somewhere to
 * go afterwards. Most steps wait for the page to settle, because popups open and close
 * asynchronously.
 */
import { useTestPage } from 'kxs/kxtestpage';
import { LengthValidator } from 'kxs/kxvalidator-length';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxinputtext';

const page = useTestPage();

/**
 * Returns one text for each visible note window, so an empty array means that none is open.
 */
const getShownTexts = () =>
  [...document.querySelectorAll('.kx-messaging-popup:not([hidden]) .kx-messaging-popup-container')].map(
    ({ textContent }) => textContent,
  );
const getInput = (index: number) => page.find('input', index);

beforeEach(async () => {
  const validators = [new LengthValidator({ max: 2 })];
  await page.show(
    `<kx-input-text user-assistance-density="compact"></kx-input-text>
      <kx-input-text user-assistance-density="compact" help.instruction="As on the contract"></kx-input-text>
      <button>Next</button>`,
    { validators },
  );
});

// The pool is attached to the body, outside the test page's host, so it has to be removed
// separately. Settling first lets popups finish closing.
afterEach(async () => {
  page.host.replaceChildren();
  await page.settle();
  document.getElementById('__kx_messaging_popup_pool')?.remove();
});

it('a note window opens beside the focused field, and describes the field for screen readers', async () => {
  expect(getShownTexts()).toEqual([]);
  await userEvent.click(getInput(0));
  await page.settle();
  expect(getShownTexts()).toEqual(['Enter 2 or fewer characters.']);
  const id = getInput(0).getAttribute('aria-describedby') ?? '';
  expect(document.getElementById(id)?.textContent).toBe('Enter 2 or fewer characters.');
  await userEvent.tab();
  await page.settle();
  expect([getShownTexts(), getInput(0).getAttribute('aria-describedby')]).toEqual([['As on the contract'], null]);
  await userEvent.tab();
  await page.settle();
  expect(getShownTexts()).toEqual([]);
});

it('a note window closes even if the focus moves on before it is open', async () => {
  // Nothing is awaited between these calls, so the focus is gone before a popup can finish
  // opening.
  getInput(0).focus();
  getInput(1).focus();
  getInput(1).blur();
  await page.settle();
  expect(getShownTexts()).toEqual([]);
});

it('a note window shows changed messages and help, and closes when the field becomes read-only', async () => {
  const element = page.find('kx-input-text', 1);
  await userEvent.click(getInput(1));
  await page.settle();
  element.setProperty('messagesCustom', [{ summary: 'Refused', detail: 'The server refused it.' }]);
  // The message and the help are separate blocks, but `textContent` joins them without a space.
  expect(getShownTexts()).toEqual(['The server refused it.As on the contract']);
  element.setProperties({ messagesCustom: [], help: { instruction: '' } });
  await page.settle();
  expect(getShownTexts()).toEqual([]);
  // The field still has the focus, so new help is enough to open a window again.
  element.setProperty('help', { instruction: 'Ask first' });
  await page.settle();
  expect(getShownTexts()).toEqual(['Ask first']);
  element.setProperty('readonly', true);
  await page.settle();
  expect(getShownTexts()).toEqual([]);
});

it('a note window closes when the field is disabled', async () => {
  await userEvent.click(getInput(1));
  await page.settle();
  expect(getShownTexts()).toEqual(['As on the contract']);
  page.find('kx-input-text', 1).setProperty('disabled', true);
  await page.settle();
  expect(getShownTexts()).toEqual([]);
});
