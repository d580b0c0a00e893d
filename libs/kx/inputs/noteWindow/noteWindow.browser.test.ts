import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { LengthValidator } from 'kxs/kxvalidator-length';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxinputtext';

let host: HTMLElement;

const ready = () => Context.getPageContext().getBusyContext().whenReady(5000);
const shown = () =>
  [...document.querySelectorAll('.kx-messaging-popup:not([hidden]) .kx-messaging-popup-container')].map(
    ({ textContent }) => textContent,
  );
const getInput = (at: number) => {
  const input = host.querySelectorAll('input')[at];
  if (!input) throw new Error('There is no such input.');
  return input;
};

beforeEach(async () => {
  host = document.createElement('div');
  host.dataset.kxBindingProvider = 'none';
  host.innerHTML = `<kx-input-text user-assistance-density="compact"></kx-input-text>
    <kx-input-text user-assistance-density="compact" help.instruction="As on the contract"></kx-input-text>
    <button>Next</button>`;
  document.body.append(host);
  const [first] = host.children;
  if (first instanceof BridgedElement) first.setProperty('validators', [new LengthValidator({ max: 2 })]);
  await ready();
});

afterEach(async () => {
  host.remove();
  await ready();
  document.getElementById('__kx_messaging_popup_pool')?.remove();
});

it('opens beside the field that has the focus, and is read with it', async () => {
  expect(shown()).toEqual([]);
  await userEvent.click(getInput(0));
  await ready();
  expect(shown()).toEqual(['Enter 2 or fewer characters.']);
  const id = getInput(0).getAttribute('aria-describedby') ?? '';
  expect(document.getElementById(id)?.textContent).toBe('Enter 2 or fewer characters.');
  await userEvent.tab();
  await ready();
  expect([shown(), getInput(0).getAttribute('aria-describedby')]).toEqual([['As on the contract'], null]);
  await userEvent.tab();
  await ready();
  expect(shown()).toEqual([]);
});

it('closes also when the user goes on before it is open', async () => {
  getInput(0).focus();
  getInput(1).focus();
  getInput(1).blur();
  await ready();
  expect(shown()).toEqual([]);
});

it('follows what there is to say', async () => {
  const [, element] = host.children;
  if (!(element instanceof BridgedElement)) throw new Error('This is no element of the framework.');
  await userEvent.click(getInput(1));
  await ready();
  element.setProperty('messagesCustom', [{ summary: 'Refused', detail: 'The server refused it.' }]);
  expect(shown()).toEqual(['The server refused it.As on the contract']);
  element.setProperties({ messagesCustom: [], help: { instruction: '' } });
  await ready();
  expect(shown()).toEqual([]);
  element.setProperty('help', { instruction: 'Ask first' });
  await ready();
  expect(shown()).toEqual(['Ask first']);
  element.setProperty('readonly', true);
  await ready();
  expect(shown()).toEqual([]);
});
