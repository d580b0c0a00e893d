/*
 * Checks the text fields in a browser, with keyboard and mouse input from `userEvent`, because
 * focus, text selection and row heights matter here. A test shows its markup, acts on the field,
 * and then waits with `page.settle()` or retries an expectation with `vi.waitFor`. `listen`
 * records events only from the moment it is called, so its position in a test decides which
 * changes count.
 */
import 'kx-c/corepackbundle';
import { run } from 'axe-core';
import { Context } from 'kxs/kxcontext';
import 'kxs/kxinputsearch';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

/** Records changes of an element's value and raw value, in order. */
function listen(element: HTMLElement): readonly unknown[] {
  const events: unknown[] = [];
  for (const type of ['valueChanged', 'rawValueChanged']) {
    element.addEventListener(type, (event) => event instanceof CustomEvent && events.push([type, event.detail.value]));
  }
  // The array keeps growing after it was returned, so tests read it at the end.
  return events;
}

/**
 * Gives undefined as long as the page has no such live region, which is the case until the user
 * types.
 */
const getAnnouncement = (type: 'polite' | 'assertive') => page.host.querySelector(`[aria-live=${type}]`)?.textContent;

it('the bundle defines all elements of the pack', () => {
  const names = 'input-password input-text text-area progress-bar progress-circle avatar button rating-gauge';
  // Collects the missing names instead of a boolean, so that a failure tells which elements aren't
  // defined.
  const missing = `${names} select-multiple`.split(' ').filter((name) => !customElements.get(`kx-c-${name}`));
  expect(missing).toEqual([]);
});

it('a text field refuses text beyond its maximum length and announces that', async () => {
  const field = await page.show('<kx-c-input-text label-hint="Code" length.max="5"></kx-c-input-text>');
  expect(getAnnouncement('polite')).toBeUndefined();
  await userEvent.type(page.find('input'), 'abcde');
  await vi.waitFor(() => expect(getAnnouncement('polite')).toBe('0 characters left.'));
  // Starts to listen after "abcde" was typed, so the empty list shows that the refused "f" changed
  // neither the value nor the raw value.
  const events = listen(field);
  await userEvent.keyboard('f');
  await vi.waitFor(() => expect(getAnnouncement('assertive')).toBe('Maximum length 5 exceeded.'));
  expect([page.find('input').value, events]).toEqual(['abcde', []]);
  await userEvent.tab();
  await vi.waitFor(() => expect(field.value).toBe('abcde'));
});

it('a text field stores only the latest text if an earlier one is still being validated, and keeps the page busy', async () => {
  const answers: (() => void)[] = [];
  // Each validation stays pending until the test calls its entry in `answers`.
  const validate = () => new Promise<void>((resolve) => answers.push(resolve));
  const field = await page.show('<kx-c-input-text id="city"></kx-c-input-text>', { validators: [{ validate }] });
  const events = listen(field);
  await userEvent.type(page.find('input'), 'Cork{Enter}');
  await userEvent.type(page.find('input'), ' city{Enter}');
  const ready = Context.getContext(field).getBusyContext().whenReady(0);
  await expect(ready).rejects.toThrow('kx-c-input-text id=city is running validation');
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  // Answers the validation of "Cork city" first and that of "Cork" last. The late answer must not
  // overwrite the newer text or cause a second event.
  for (const answer of answers.toReversed()) answer();
  await page.settle();
  field.blur();
  await page.settle();
  const values = events.filter((entry) => Array.isArray(entry) && entry[0] === 'valueChanged');
  expect([field.value, values]).toEqual(['Cork city', [['valueChanged', 'Cork city']]]);
});

it('a text field truncates values of the application that are too long, and reports the change', async () => {
  const field = await page.show('<kx-c-input-text length.max="5"></kx-c-input-text>');
  const events = listen(field);
  field.value = 'abcdefgh';
  await vi.waitFor(() => expect(field.value).toBe('abcde'));
  await page.settle();
  expect([page.find('input').value, field.rawValue]).toEqual(['abcde', 'abcde']);
  expect(events).toContainEqual(['valueChanged', 'abcde']);
  // Four emojis are four code points but eight code units, so they fit only because `countBy` is
  // "codePoint".
  field.length = { max: 4, countBy: 'codePoint' };
  field.value = '😀😀😀😀';
  await page.settle();
  expect(field.value).toBe('😀😀😀😀');
});

it.each(['kx-c-input-text', 'kx-c-text-area', 'kx-input-search'])(
  'users of a %s type over its selected text, even if the value changes first',
  async (tag) => {
    await page.show(`<${tag}></${tag}>`);
    const field = Object.assign(page.find(tag), { value: 'Cork' });
    await page.settle();
    const input = page.find('input, textarea');
    input.focus();
    // Selects "Cork". The selection has to survive the change to "Mallow", or the typed text would
    // be added to the new value instead of replacing it.
    await userEvent.keyboard('{Control>}a{/Control}');
    field.value = 'Mallow';
    await page.settle();
    await userEvent.keyboard('Kerry');
    expect(input).toHaveProperty('value', 'Kerry');
  },
);

it('a text field leaves a composed word alone until the composition ends', async () => {
  const field = await page.show('<kx-c-input-text></kx-c-input-text>');
  const input = page.find('input');
  // Sets the text itself, because dispatched events don't change what an input contains.
  const compose = (type: string, text: string) => {
    input.value = text;
    input.dispatchEvent(new InputEvent(type, { bubbles: true }));
  };
  compose('compositionstart', '');
  compose('input', 'に');
  // Forces a render in the middle of the composition, which must not reset the input to the raw
  // value, still empty at this point.
  field.placeholder = 'Drawn anew';
  await page.settle();
  expect([input.value, field.rawValue]).toEqual(['に', '']);
  compose('compositionend', '日');
  await vi.waitFor(() => expect([input.value, field.rawValue]).toEqual(['日', '日']));
});

it('the clear icon empties a text field, and the value changes when the focus leaves', async () => {
  const field = await page.show('<kx-c-input-text value="Cork" clear-icon="conditional"></kx-c-input-text>');
  // Moves the mouse off the field, where an earlier test may have left it. Hovering over the field would also show the
  // icon.
  const elsewhere = document.createElement('p');
  elsewhere.textContent = 'Elsewhere';
  page.host.append(elsewhere);
  await userEvent.hover(elsewhere);
  await vi.waitFor(() => expect(page.host.querySelector('.kx-clear-icon')).toBeNull());
  field.focus();
  await vi.waitFor(() => page.find('.kx-clear-icon'));
  await userEvent.click(page.find('.kx-clear-icon'));
  await vi.waitFor(() => expect(page.find('input').value).toBe(''));
  // Clicking the icon empties only the displayed text and leaves the focus in the input. The value
  // is still "Cork" until the blur, and then becomes null rather than an empty string.
  expect([field.value, document.activeElement]).toEqual(['Cork', page.find('input')]);
  field.blur();
  await vi.waitFor(() => expect(field.value).toBeNull());
});

it('a text field keeps the focus when it becomes read-only, and when it becomes editable again', async () => {
  const field = await page.show('<kx-c-input-text value="Cork" label-hint="Town"></kx-c-input-text>');
  field.focus();
  await page.settle();
  field.readonly = true;
  // Looks at whichever element has the focus, since the read-only text need not be shown in an
  // input.
  await vi.waitFor(() => expect(document.activeElement?.ariaReadOnly).toBe('true'));
  field.readonly = false;
  await vi.waitFor(() => expect(document.activeElement).toBe(page.find('input')));
});

it('a password field shows the password only while the user wants to see it', async () => {
  const field = await page.show('<kx-c-input-password value="perched"></kx-c-input-password>');
  const toggle = page.find('button');
  const states = [];
  for (const _press of [0, 1, 2]) {
    // Records the state before each click, so the third click comes after the last record and
    // reveals the password again.
    states.push([page.find('input').type, toggle.ariaLabel]);
    await userEvent.click(toggle);
    await page.settle();
  }
  expect(states).toEqual([
    ['password', 'Show Password'],
    ['text', 'Hide Password'],
    ['password', 'Show Password'],
  ]);
  // The password is visible at this point. Removing the button must also mask it, as the user
  // could no longer do so.
  field.maskIcon = 'hidden';
  await page.settle();
  expect([page.find('input').type, page.host.querySelector('button')]).toEqual(['password', null]);
});

it('a text area accepts several lines, and grows up to its maximum number of rows', async () => {
  const area = await page.show('<kx-c-text-area rows="1" max-rows="3"></kx-c-text-area>');
  const heights = [page.find('textarea').clientHeight];
  await userEvent.type(page.find('textarea'), 'one{Enter}two');
  // Enter starts a new line here instead of committing the text, so the value is still null.
  expect(area.value).toBeNull();
  heights.push(page.find('textarea').clientHeight);
  await userEvent.type(page.find('textarea'), '{Enter}three{Enter}four');
  heights.push(page.find('textarea').clientHeight);
  const [one = 0, two = 0, most = 0] = heights;
  expect(two - one).toBeGreaterThan(0);
  // Two more lines add the height of only one row: the field goes from one row to two, and then
  // stops at three although the text has four lines.
  expect(most - two).toBe(two - one);
  area.blur();
  await vi.waitFor(() => expect(area.value).toBe('one\ntwo\nthree\nfour'));
  // Switches from the growing field to the fixed one, which must take over the text.
  area.maxRows = 0;
  await page.settle();
  expect([page.find('textarea').rows, page.find('textarea').value]).toEqual([1, 'one\ntwo\nthree\nfour']);
});

it.each([
  '<kx-c-input-text label-hint="Town" help.instruction="Or village" clear-icon="always" value="Cork"></kx-c-input-text>',
  '<kx-c-input-text label-hint="Town" label-edge="none" required placeholder="Town"></kx-c-input-text>',
  '<kx-c-input-text label-hint="Town" label-edge="start" readonly value="Cork"></kx-c-input-text>',
  '<kx-c-input-text label-hint="Town" label-edge="top" disabled value="Cork"></kx-c-input-text>',
  '<kx-c-input-password id="secret" label-hint="Password" readonly value="perched"></kx-c-input-password>',
  '<kx-c-text-area id="notes" label-hint="Notes" length.max="9"></kx-c-text-area>',
] as const)('a text field is accessible: %s', async (markup) => {
  // Every variant also shows an error, so that the message is checked along with the field.
  await page.show(markup, { messagesCustom: [{ severity: 'error', detail: 'Too far away' }] });
  const { violations } = await run(document.body, { runOnly: ['wcag2a', 'wcag2aa'] });
  // Reports the violated rule and the first element concerned, which makes a failure readable.
  expect(violations.map(({ id, nodes }) => `${id} ${nodes[0]?.html}`)).toEqual([]);
});
