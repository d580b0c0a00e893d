/*
 * Checks in a real browser what a field shows below itself: errors, the required text, hints and
 * help, and also its placeholder and error icon. The tests render a field, change its properties
 * or act as a user would, and let the page settle before they read texts that a queued update or
 * an animation may still change. Texts are read as direct children of the assistance container, so
 * several messages count as one entry, because they share one element.
 */
import { IntlDateTimeConverter } from 'kxs/kxconverter-datetime';
import { useTestPage } from 'kxs/kxtestpage';
import { LengthValidator } from 'kxs/kxvalidator-length';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxcheckboxset';
import 'kxs/kxdatetimepicker';
import 'kxs/kxinputnumber';
import 'kxs/kxinputtext';
import 'kxs/kxradioset';
import 'kxs/kxselectcombobox';
import 'kxs/kxselectsingle';
import 'kxs/kxslider';

const page = useTestPage();

/**
 * The button after the field gives the Tab key a place to go, so that a test can take the focus
 * out of the field.
 */
async function show(attributes: string, properties: Partial<HTMLElementTagNameMap['kx-input-text']> = {}) {
  await page.show(`<kx-input-text ${attributes}></kx-input-text><button>Next</button>`, properties);
  return page.find('kx-input-text');
}

/**
 * A function, because each test shows its own page and needs the input that is there at that
 * moment.
 */
const input = () => page.find('input');

/** Texts below the field, in document order. */
const getTextsBelow = () =>
  [...page.host.querySelectorAll('.kx-user-assistance-inline-container > *')].map(({ textContent }) => textContent);

/** Description that screen readers read with the field. */
const description = () =>
  (input().getAttribute('aria-describedby') ?? '')
    .split(' ')
    .map((id) => document.getElementById(id)?.textContent)
    .join(' ');

/**
 * Returns a property object, so that it can be passed to show() and setProperties() alike. Two
 * details give two messages.
 */
const makeWarnings = (...details: readonly string[]) => ({
  messagesCustom: details.map((detail) => ({ summary: '', detail, severity: 'warning' as const })),
});

it('shows errors below the field and in its description until they are corrected', async () => {
  const element = await show('required', { validators: [new LengthValidator({ min: 3 })] });
  expect(getTextsBelow()).toEqual(['Required']);
  await userEvent.type(input(), 'ab');
  // The second text is the validator's hint, not an error. Errors are put at the top of the
  // container, so one would come before "Required".
  expect(getTextsBelow()).toEqual(['Required', 'Enter 3 or more characters.']);
  await userEvent.tab();
  await page.settle();
  expect([getTextsBelow(), description()]).toEqual([['Enter 3 or more characters.'], 'Enter 3 or more characters.']);
  const message = page.host.querySelector('.kx-message');
  void element.validate();
  await page.settle();
  // Screen readers would announce it again if it were rendered again.
  expect(page.host.querySelector('.kx-message')).toBe(message);
  await userEvent.type(input(), 'c');
  await userEvent.tab();
  await page.settle();
  expect([getTextsBelow(), description()]).toEqual([[], '']);
  // Emptying the value from code brings back the required text, but no error.
  element.setProperty('value', '');
  await page.settle();
  expect(getTextsBelow()).toEqual(['Required']);
});

it('shows only the messages of the last change, the most severe one first', async () => {
  const element = await show('', makeWarnings('One'));
  element.setProperties(makeWarnings('Two', 'Three'));
  // The change to "Four" arrives while an animation runs. The strategy must keep it and show it
  // afterwards, without "Two" and "Three" coming back.
  element.addEventListener('kxAnimateStart', () => element.setProperties(makeWarnings('Four')), { once: true });
  await page.settle();
  expect(getTextsBelow()).toEqual(['Four']);
  // The warning is passed first but must be rendered second. The error has only a summary, which
  // is then shown in place of a detail.
  element.setProperties({
    messagesCustom: [...makeWarnings('Careful').messagesCustom, { summary: 'Refused', severity: 'error' as const }],
  });
  await page.settle();
  expect([...page.host.querySelectorAll('.kx-message')].map(({ textContent }) => textContent)).toEqual([
    'Refused',
    'Careful',
  ]);
});

it('shows no messages or help while the field is read-only', async () => {
  const element = await show('help-hints.definition="Up to 5 letters"', makeWarnings('Ask first'));
  await userEvent.click(input());
  await page.settle();
  // The click has put the focus in the input, so the hint is shown as well as the warning.
  const before = getTextsBelow();
  expect(before).toEqual(['Ask first', 'Up to 5 letters']);
  element.setProperty('readonly', true);
  await page.settle();
  expect(getTextsBelow()).toEqual([]);
  // The focus hasn't left the input, so no new focusin event can bring back the hint. It has to be
  // rendered when the strategies start again.
  element.setProperty('readonly', false);
  await page.settle();
  expect(getTextsBelow()).toEqual(before);
});

it('shows help as plain text while the field has the focus', async () => {
  // The tags must appear literally, so the test also expects that no b element exists.
  const definition = 'Up to <b>5</b> letters';
  const element = await show('', { helpHints: { definition, source: 'https://example.com/names' } });
  expect(getTextsBelow()).toEqual([]);
  await userEvent.click(input());
  await page.settle();
  expect([getTextsBelow(), page.host.querySelector('b')]).toEqual([[`${definition}Learn more`], null]);
  // The focus moves from the input to the link within the help. This must not close the help, or
  // the link could never be reached with the keyboard.
  await userEvent.tab();
  expect([document.activeElement?.textContent, getTextsBelow().length]).toEqual(['Learn more', 1]);
  await userEvent.tab();
  await page.settle();
  expect(getTextsBelow()).toEqual([]);
  // Unlike the definition, an instruction that starts with an html tag is rendered as markup. The
  // empty helpHints also take away the link.
  element.setProperties({ help: { instruction: '<html>As on the <b>contract</b></html>' }, helpHints: {} });
  await userEvent.click(input());
  await page.settle();
  expect([getTextsBelow(), description(), page.host.querySelector('b')?.textContent]).toEqual([
    ['As on the contract'],
    'As on the contract',
    'contract',
  ]);
});

it('shows help only while the user is in the text, not on an icon of the field', async () => {
  await page.show(
    '<kx-input-text help-hints.definition="Up to 5 letters"><button slot="end">Choose</button></kx-input-text>',
  );
  // The button comes twice: first to show that focusing it opens no help, then to show that moving
  // from the text to it closes the help.
  for (const [selector, texts] of [
    ['button', []],
    ['input', ['Up to 5 letters']],
    ['button', []],
  ] as const) {
    page.find(selector).focus();
    await page.settle();
    expect(getTextsBelow()).toEqual(texts);
  }
});

it('shows the expected date format only once, even after an invalid date', async () => {
  await show('display-options.converter-hint="inline"', {
    converter: new IntlDateTimeConverter({ dateStyle: 'long' }),
  });
  const hint = 'Enter a value like this: November 29, 1998';
  await userEvent.click(input());
  await page.settle();
  expect(getTextsBelow()).toEqual([hint]);
  // The text can't be parsed as a date. The resulting error has the same wording as the hint, so
  // the hint must go, both below the field and in its description.
  await userEvent.keyboard('soon{Enter}');
  await page.settle();
  expect([getTextsBelow(), description()]).toEqual([[hint], hint]);
});

it('shows the placeholder of a field with an inside label only while the field has the focus', async () => {
  const element = await show('label-hint="Discount" placeholder="0 to 30"');
  const state = () => [input().placeholder, input().labels?.[0]?.textContent];
  expect(state()).toEqual(['', 'Discount']);
  await userEvent.click(page.host.querySelector('label') ?? page.host);
  expect(state()).toEqual(['0 to 30', 'Discount']);
  await userEvent.tab();
  expect(state()).toEqual(['', 'Discount']);
  // Without an inside label nothing competes with the placeholder, so it shows even though the
  // field doesn't have the focus.
  element.setProperty('labelHint', '');
  expect([page.host.querySelector('label'), input().placeholder]).toEqual([null, '0 to 30']);
});

/** Counts the visible error icons in an element. They are drawn by pseudo-elements. */
const countErrorIcons = (element: Element) =>
  [...element.querySelectorAll('*')].flatMap((part) =>
    ['::before', '::after'].filter((pseudo) => {
      // An icon can be hidden through the pseudo-element or through the element that carries it,
      // so both opacities are checked.
      const { content, opacity } = getComputedStyle(part, pseudo);
      return content.includes('error_s') && opacity !== '0' && getComputedStyle(part).opacity !== '0';
    }),
  ).length;

it.each([
  'kx-input-text',
  'kx-text-area',
  'kx-input-number',
  'kx-input-date',
  'kx-select-single',
  'kx-combobox-many',
  'kx-checkboxset',
  'kx-radioset',
  'kx-slider',
])('a %s with an error shows exactly one error icon', async (tag) => {
  await page.show(`<${tag} label-hint="Amount"></${tag}>`);
  const field = page.find(tag);
  // Makes sure that an icon counted later comes from the error and wasn't there before.
  expect(countErrorIcons(field)).toBe(0);
  Object.assign(field, { messagesCustom: [{ summary: '', detail: 'Too high', severity: 'error' }] });
  // Polls because the icon may appear only after rendering and animations.
  await expect.poll(() => countErrorIcons(field)).toBe(1);
});
