/*
 * Tests the whole form in a browser: which inputs it shows, what it reports to the host, and what
 * it leaves alone. The fields are made with observables, so a test can change one after the form
 * is shown, or compare the stored values before and after. The last test changes the language and
 * the time zone of the page, which are both set back afterwards.
 */
import { Config } from 'kxs/kxconfig';
import { observable, observableArray } from 'kxs/kxobservable';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import './index.ts';

/**
 * The display type also serves as the field's name, by which the tests find its input.
 */
const fieldOf = (displayType: string, value: unknown, properties: Parameters<typeof makeField>[2] = {}) =>
  makeField(displayType, value, { displayType: observable(displayType), ...properties });

const stages = observableArray<unknown>([
  { LookupCode: 'OPEN', Meaning: 'Open' },
  { LookupCode: 'WON', Meaning: 'Won' },
]);

/** Time zones five hours behind and twelve hours ahead of UTC. */
const [west, east] = ['Etc/GMT+5', 'Etc/GMT-12'];
/**
 * An empty id ends the override, as `afterEach` does.
 */
const travelTo = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });

const useLocale = (locale: string) => new Promise<void>((resolve) => Config.setLocale(locale, resolve));

describe('a form', () => {
  const { show } = useElementPage();
  afterEach(() => travelTo(''));

  it('gives each field a suitable input, and forwards the user’s changes', async () => {
    const child = { label: 'Contacts', count: 2 };
    const props = makeField('', '').props;
    // Clearing this selector must also clear "AccountId", the source key of its mapping, so one
    // press reports two changes.
    const selector = fieldOf('selector', 'Ballymore Creamery', {
      props: { ...props, targetEntity: 'accounts', fieldMapping: [{ sourceKey: 'AccountId' }] },
    });
    const text = fieldOf('text', 'Cork');
    const items = [text, fieldOf('currency', 1200), selector, fieldOf('text', 'x', { hidden: observable(true) })];
    const form = await show('kx-vkm-input-form', { items, child });
    const events = collectEvents(form, 'formItemValueChange', 'launchPicker');
    await userEvent.fill(page.getByLabelText('currency'), '1500');
    await userEvent.tab();
    await press('selector Ballymore Creamery');
    await press('Clear selector');
    // `countryVal` is undefined here, and `toEqual` treats that like a missing property.
    const change = (name: string, value: unknown) => [
      'formItemValueChange',
      { name, value, userActionUpdate: true, child, addressFields: [] },
    ];
    expect(events).toEqual([
      change('currency', '1500'),
      ['launchPicker', selector.props],
      change('selector', ''),
      change('AccountId', ''),
    ]);
    // The form adds the mode to the event's detail, which is the field's own `props` object, so it
    // can be seen here.
    expect(selector.props).toHaveProperty('mode', 'single');
    // These are the text and the currency. The hidden field has no input.
    expect(page.getByRole('textbox').all()).toHaveLength(2);
    text.hidden.value = true;
    await vi.waitUntil(() => page.getByRole('textbox').all().length === 1);
  });

  it('keeps the input and the focus of a field when the form gets more fields', async () => {
    const [first, second] = [fieldOf('text', 'Cork'), fieldOf('email', 'kim@example.com')];
    const form = await show('kx-vkm-input-form', { items: [first] });
    await userEvent.fill(page.getByRole('textbox'), 'Cor');
    // The known field moves to second place. Its input must move along rather than be made again,
    // or the focus and the typed "Cor" would be lost.
    Object.assign(form, { items: [second, first] });
    await vi.waitUntil(() => page.getByRole('textbox').all().length === 2);
    expect(
      page
        .getByRole('textbox')
        .all()
        .map((input) => input.element()),
    ).toContain(document.activeElement);
    await expect.element(page.getByLabelText('text', { exact: true })).toHaveValue('Cor');
    // The form ignores an empty list, so both inputs stay.
    Object.assign(form, { items: [] });
    expect(page.getByRole('textbox').all()).toHaveLength(2);
  });

  // The zones lie on both sides of UTC because a date can slip either way: midnight UTC on 27
  // February is still the 26th five hours behind, and midnight twelve hours ahead is noon on the
  // 26th in UTC.
  it.each([
    ['en', west],
    ['de', east],
    ['ar', west],
    ['hi', east],
  ])('does not change a value that the user has not changed, in "%s" at %s', async (locale, zone) => {
    await useLocale(locale);
    await travelTo(zone);
    // Many of these values would change if an input tidied them up and wrote them back: outer
    // spaces, leading zeros, line ends, an option that isn't in the list, or two addresses that
    // differ only in case.
    const items = [
      fieldOf('text', ' Cork  '),
      fieldOf('text', 'two\nlines'),
      fieldOf('url', null),
      fieldOf('currency', 118000.5),
      fieldOf('number', '0012'),
      fieldOf('integer', null),
      fieldOf('phone', '+353 21 555'),
      fieldOf('percent', 0.333, { attributeType: 'Percentage' }),
      fieldOf('percent', null, { attributeType: 'Percentage' }),
      fieldOf('percentInt', 13),
      fieldOf('multiLineText', 'one\r\ntwo\n'),
      fieldOf('attachment', btoa('one\r\ntwo '), { type: 'attachment' }),
      fieldOf('attachment', 'no code', { type: 'attachment' }),
      fieldOf('textScan', '40-17'),
      fieldOf('selector', 'Ballymore Creamery'),
      ...['WON', 'OLD', '(none)', null].map((value) => fieldOf('selectOne', value, { lovData: stages })),
      ...['selectMany', 'selectTag', 'selectOrdered'].map((type) => fieldOf(type, 'WON,OLD', { lovData: stages })),
      fieldOf('multiEmail', ['kim@example.com', 'Kim@example.com']),
      fieldOf('date', '2026-02-27'),
      fieldOf('date', null),
      fieldOf('dateRelative', '2026-02-27T09:30:17'),
      fieldOf('datetime', '2026-02-27T09:30:17'),
      fieldOf('datetime', undefined),
      ...[true, 'Y', 'N', null].map((value) => fieldOf('boolean', value)),
      ...['CountryCode', 'AreaCode', 'Number', 'Extension'].map((name, index) => {
        // The four parts share a group name, so the form combines them into one entry.
        const part = fieldOf('phone', index === 0 ? '44' : 20, { groupName: 'work' });
        return Object.assign(part, { name: `Work${name}` });
      }),
    ];
    // Taken before the form exists, so that a change made while it is laid out is noticed too.
    const before = items.map(({ value }) => value.peek());
    const form = await show('kx-vkm-input-form', { items });
    const events = collectEvents(form, 'formItemValueChange');
    const controls = form.querySelectorAll<HTMLElement>('input, textarea, button, [role=slider]');
    // The 36 fields make 33 entries, more than the 14 that a form shows at first. The count fails
    // if too few inputs are there to be tried.
    expect(controls.length).toBeGreaterThanOrEqual(items.length);
    // Each focus also takes the focus from the control before, a moment at which inputs may report
    // a value.
    for (const control of controls) control.focus();
    // Some inputs report changes a second late.
    await new Promise((resolve) => setTimeout(resolve, 1100));
    expect(events).toEqual([]);
    expect(items.map(({ value }) => value.peek())).toEqual(before);
    // Merely visiting a field must not mark it as touched either.
    expect(items.filter(({ props }) => props.touched.peek())).toEqual([]);
    await useLocale('en');
  });
});
