/*
 * Runs the plain text input in a real browser and checks when it reports a text, when it stores
 * it, and who wins if the record changes meanwhile. Typing leads to a report after a pause, but
 * the form field takes the value only when the user leaves. Each test therefore waits for the
 * first report before it goes on to the next step.
 */
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { collectEvents, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

describe('a text in a form', () => {
  const { show } = useElementPage();
  const change = (value: unknown, userActionUpdate: boolean) => [
    'valueChange',
    { name: 'City', value, userActionUpdate },
  ];

  it('is reported after a pause and when the user leaves it, and counts as touched from the first key', async () => {
    const item = makeField('City', 'Cork');
    const events = collectEvents(await show('kx-vkm-input-text', { item }), 'valueChange');
    const input = page.getByRole('textbox', { name: 'City' });
    await input.click();
    // The click may put the cursor anywhere in the text, so End moves it behind "Cork" first.
    await userEvent.keyboard('{End}y!');
    expect(item.props.touched.peek()).toBe(true);
    await vi.waitUntil(() => events.length > 0);
    // The report after the pause comes before the text is stored, so the field still has its old
    // value.
    expect(item.value.peek()).toBe('Cork');
    await userEvent.tab();
    // Leaving the field reports the same text once more.
    expect(events).toEqual([change('Corky!', true), change('Corky!', true)]);
    expect(item.value.peek()).toBe('Corky!');
  });

  it('is reported again when the user undoes a change just before leaving it', async () => {
    const events = collectEvents(await show('kx-vkm-input-text', { item: makeField('City', 'Cork') }), 'valueChange');
    await page.getByRole('textbox', { name: 'City' }).click();
    await userEvent.keyboard('{End}y');
    await vi.waitUntil(() => events.length > 0);
    // Both keys go in one call, so that the user leaves before the pause ends. "Cork" is then
    // reported by leaving alone, although it equals the stored value.
    await userEvent.keyboard('{Backspace}{Tab}');
    expect(events).toEqual([change('Corky', true), change('Cork', true)]);
  });

  it("isn't replaced by a newer value from the server that arrives while the user is typing", async () => {
    const item = makeField('City', 'Cork');
    const events = collectEvents(await show('kx-vkm-input-text', { item }), 'valueChange');
    const input = page.getByRole('textbox', { name: 'City' });
    await input.click();
    // The server's value is shown a moment after the form has received it.
    item.value.value = 'Bantry';
    // Inserts the text in the same task as the assignment above, while the input still shows
    // "Cork". After an awaited key press, "Bantry" could already be there, and the result wouldn't
    // be "CorkCobh".
    document.execCommand('insertText', false, 'Cobh');
    await vi.waitUntil(() => events.length > 0);
    await expect.element(input).toHaveValue('CorkCobh');
    await userEvent.tab();
    expect(events.at(-1)).toEqual(change('CorkCobh', true));
    expect(item.value.peek()).toBe('CorkCobh');
  });

  it('is not reported when the input is created, entered and left, and follows the record', async () => {
    const item = makeField('City', 'Cork');
    const events = collectEvents(await show('kx-vkm-input-text', { item }), 'valueChange');
    const input = page.getByRole('textbox', { name: 'City' });
    await input.click();
    await userEvent.tab();
    // Leaves time for a delayed report, since there is no event to wait for.
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(events).toEqual([]);
    item.value.value = 'Bantry';
    await vi.waitUntil(() => events.length > 1);
    await expect.element(input).toHaveValue('Bantry');
    // One change of the record gives two equal reports. Neither counts as the user's, and the
    // field stays untouched.
    expect(events).toEqual([change('Bantry', false), change('Bantry', false)]);
    expect(item.props.touched.peek()).toBe(false);
  });

  it('takes the email address from a text that was copied from a mail app', async () => {
    const item = makeField('Email', '');
    item.displayType.value = 'email';
    const events = collectEvents(await show('kx-vkm-input-text', { item }), 'valueChange');
    const input = page.getByRole('textbox', { name: 'Email' });
    await input.fill('Iwona Collins <iwona@dairy.ie>');
    await vi.waitUntil(() => events.length > 0);
    await userEvent.tab();
    await expect.element(input).toHaveValue('iwona@dairy.ie');
    const report = ['valueChange', { name: 'Email', value: 'iwona@dairy.ie', userActionUpdate: true }];
    // Already the report after the pause contains the bare address, not just the one on leaving.
    expect(events).toEqual([report, report]);
  });

  it('shows an error, or that a value is required', async () => {
    const item = makeField('City', '');
    item.mandatory.value = true;
    await show('kx-vkm-input-text', { item });
    const required = page.getByText('Required');
    await expect.element(required).toBeVisible();
    item.props.valid.value = false;
    item.props.invalidMessage.value = 'No such town';
    // The error must be tied to the text box as its description, so that screen readers announce
    // it, and not merely be visible.
    await expect.element(page.getByRole('textbox')).toHaveAccessibleDescription('No such town');
    // `query()` doesn't wait. The check above has to come first, since it makes sure that the
    // error is on the page and has replaced the hint.
    expect(required.query()).toBe(null);
  });
});
