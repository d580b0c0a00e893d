import { Context } from 'kxs/kxcontext';
import { BridgedElement } from 'kxs/kxcustomelement';
import { LengthValidator } from 'kxs/kxvalidator-length';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxinputtext';

let host: HTMLElement;

const ready = () => Context.getPageContext().getBusyContext().whenReady(5000);

async function show(attributes: string, properties: Readonly<Record<string, unknown>> = {}): Promise<BridgedElement> {
  host.innerHTML = `<kx-input-text ${attributes}></kx-input-text><button>Next</button>`;
  const [element] = host.children;
  if (!(element instanceof BridgedElement)) throw new Error('This is no element of the framework.');
  element.setProperties(properties);
  await ready();
  return element;
}

function input(): HTMLInputElement {
  const found = host.querySelector('input');
  if (!found) throw new Error('There is no input.');
  return found;
}

/** What stands below the field, in the order of the page. */
const below = () =>
  [...host.querySelectorAll('.kx-user-assistance-inline-container > *')].map(({ textContent }) => textContent);

/** What screen readers read with the field. */
const description = () =>
  (input().getAttribute('aria-describedby') ?? '')
    .split(' ')
    .map((id) => document.getElementById(id)?.textContent)
    .join(' ');

const warn = (...details: readonly string[]) => ({
  messagesCustom: details.map((detail) => ({ summary: '', detail, severity: 'warning' })),
});

beforeEach(() => {
  host = document.createElement('div');
  host.dataset.kxBindingProvider = 'none';
  document.body.append(host);
});

afterEach(async () => {
  await ready();
  host.remove();
});

it('tells what is wrong until it is put right, and has it read with the field', async () => {
  const element = await show('required', { validators: [new LengthValidator({ min: 3 })] });
  expect(below()).toEqual(['Required']);
  await userEvent.type(input(), 'ab');
  expect(below()).toEqual(['Required', 'Enter 3 or more characters.']);
  await userEvent.tab();
  await ready();
  expect([below(), description()]).toEqual([['Enter 3 or more characters.'], 'Enter 3 or more characters.']);
  const message = host.querySelector('.kx-message');
  Reflect.get(element, 'validate').call(element);
  await ready();
  // Written anew, it would be read again.
  expect(host.querySelector('.kx-message')).toBe(message);
  await userEvent.type(input(), 'c');
  await userEvent.tab();
  await ready();
  expect([below(), description()]).toEqual([[], '']);
  element.setProperty('value', '');
  await ready();
  expect(below()).toEqual(['Required']);
});

it('shows only the last of several changes, the worst message first', async () => {
  const element = await show('', warn('One'));
  element.setProperties(warn('Two', 'Three'));
  element.addEventListener('kxAnimateStart', () => element.setProperties(warn('Four')), { once: true });
  await ready();
  expect(below()).toEqual(['Four']);
  element.setProperties({
    messagesCustom: [...warn('Careful').messagesCustom, { summary: 'Refused', severity: 'error' }],
  });
  await ready();
  expect([...host.querySelectorAll('.kx-message')].map(({ textContent }) => textContent)).toEqual([
    'Refused',
    'Careful',
  ]);
});

it('says nothing of a field that nobody may write into', async () => {
  const element = await show('help-hints.definition="Up to 5 letters"', warn('Ask first'));
  await userEvent.click(input());
  await ready();
  const before = below();
  expect(before).toEqual(['Ask first', 'Up to 5 letters']);
  element.setProperty('readonly', true);
  await ready();
  expect(below()).toEqual([]);
  element.setProperty('readonly', false);
  await ready();
  expect(below()).toEqual(before);
});

it('shows help while the focus is in the field, as text', async () => {
  const definition = 'Up to <b>5</b> letters';
  const element = await show('', { helpHints: { definition, source: 'https://example.com/names' } });
  expect(below()).toEqual([]);
  await userEvent.click(input());
  await ready();
  expect([below(), host.querySelector('b')]).toEqual([[`${definition}Learn more`], null]);
  await userEvent.tab();
  expect([document.activeElement?.textContent, below().length]).toEqual(['Learn more', 1]);
  await userEvent.tab();
  await ready();
  expect(below()).toEqual([]);
  element.setProperties({ help: { instruction: '<html>As on the <b>contract</b></html>' }, helpHints: {} });
  await userEvent.click(input());
  await ready();
  expect([below(), description(), host.querySelector('b')?.textContent]).toEqual([
    ['As on the contract'],
    'As on the contract',
    'contract',
  ]);
});

it('makes room for a placeholder beside an inside label only while the field has the focus', async () => {
  const element = await show('label-hint="Discount" placeholder="0 to 30"');
  const state = () => [input().placeholder, input().labels?.[0]?.textContent];
  expect(state()).toEqual(['', 'Discount']);
  await userEvent.click(host.querySelector('label') ?? host);
  expect(state()).toEqual(['0 to 30', 'Discount']);
  await userEvent.tab();
  expect(state()).toEqual(['', 'Discount']);
  element.setProperty('labelHint', '');
  expect([host.querySelector('label'), input().placeholder]).toEqual([null, '0 to 30']);
});
