/*
 * Renders the element with sample fields and checks what the user sees and what a tap does. The
 * table covers the choice between link, icon, label and plain text. The other tests follow a tap
 * to the host or out of the app, the choice of the mail app, and changes to a field that is
 * already shown.
 */
import { observable } from 'kxs/kxobservable';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { sampleField } from '../../../dev/cards/samples/sampleItems.ts';
import type { LayoutField } from '../../../layout/layoutField.ts';
import { ApplicationCacheService } from '../../../shell/applicationCacheService.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import type { BindTextElement } from './index.ts';
import './index.ts';

const { show, phone } = useElementPage();

const showValue = (
  rawDisplayType: string,
  value: unknown,
  fieldMembers?: Partial<LayoutField>,
  properties?: Partial<BindTextElement>,
) => show('kx-vkm-bind-text', { item: sampleField(value, { rawDisplayType, ...fieldMembers }), ...properties });

const doNotContact = { dncFlag: observable(true) };
const labelled = { label: 'Label' };

// Each row has the display type, the value, members of the field, properties of the element, the
// expected text and the expected link target. The name of an icon is part of the text, so a mobile
// number with `showText` gives "cell_phone 087". The number 0 counts as a value, but an empty text
// hides the label too.
test.each([
  ['text', 0, { ...labelled, showLabel: true }, {}, 'Label 0', undefined],
  ['text', '', { ...labelled, showLabel: true }, {}, '', undefined],
  ['phone', '021', {}, {}, 'phone', 'tel:021'],
  ['mobile', '087', {}, { showText: 'y' }, 'cell_phone 087', 'tel:087'],
  ['phone', '021', doNotContact, {}, '', undefined],
  ['email', 'a@b.ie', doNotContact, { showText: 'y' }, 'email_off a@b.ie', undefined],
  ['location', '0215550142', {}, {}, '0215550142', 'tel:0215550142'],
  ['location', 'javascript://%0Aalert(1)', {}, {}, 'javascript://%0Aalert(1)', undefined],
  ['url', 'file:///etc/passwd', {}, {}, 'file:///etc/passwd', undefined],
  ['url', 'www.Example.com', {}, {}, 'www.Example.com', 'https://www.Example.com'],
  ['text', 'https://a.ie', labelled, {}, 'Label', 'https://a.ie'],
  ['text', 'https://a.ie', labelled, { showUrlLabel: false }, 'https://a.ie', 'https://a.ie'],
  ['boolean', true, labelled, {}, 'true', undefined],
  ['boolean', true, labelled, { showBooleanLabelOnly: true }, 'Label', undefined],
  ['boolean', true, labelled, { showBooleanLabelOnly: false }, '', undefined],
  ['critical', true, {}, { showBooleanLabelOnly: true }, 'warning_s Critical', undefined],
  ['owner', true, { ...labelled, attributeType: 'Checkbox' }, { showBooleanLabelOnly: true }, 'Owner', undefined],
])('shows the %s %j with %j and %j', async (type, value, fieldMembers, properties, text, link) => {
  const element = await showValue(type, value, fieldMembers, properties);
  expect(element.textContent?.replace(/\s+/g, ' ').trim()).toBe(text);
  // Without a link, this is undefined. A link that merely lacks its target would give null and
  // fail, so these rows prove that there's no link element.
  expect(element.querySelector('a')?.getAttribute('href')).toBe(link);
});

test('sends taps on email addresses and selectors to the host, and opens web links and maps outside the app', async () => {
  const mail = await showValue('email', 'a@b.ie');
  const selector = await showValue('selector', 'Niamh', { label: 'Owner' });
  await showValue('url', 'https://a.ie/x');
  await showValue('address', 'Unit 4 & 5');
  const [mails, selections] = [collectEvents(mail, 'itemAction'), collectEvents(selector, 'itemAction')];
  // Represents a list row around the element, whose own click action must not run when the user
  // taps a link inside it.
  const rowListener = vi.fn();
  mail.parentElement?.addEventListener('click', rowListener);
  // Clicks by script, since the tap targets of neighboring links overlap.
  for (const link of page.getByRole('link').elements()) if (link instanceof HTMLElement) link.click();
  expect(rowListener).not.toHaveBeenCalled();
  await press('Owner');
  // This tap isn't stopped on its way up, so the row listener is checked before it.
  await press('Unit 4 & 5');

  const action = { id: 'EMAIL', value: 'EMAIL', actionTargetValue: 'a@b.ie' };
  expect([...mails, ...selections].map(([, detail]) => detail)).toEqual([{ item: mail.item, action }, selector.item]);
  // The ampersand must be escaped, or it would end the query of the map link after "Unit 4 ".
  await expect.poll(() => phone().links.opened).toEqual(['https://a.ie/x', 'geo:0,0?q=Unit 4 %26 5']);
});

test('links to the mail app that the company prefers', async () => {
  // Must come before the element is shown, because the preferred mail app is read when the element
  // is connected.
  ApplicationCacheService.getInstance().set('MAIL_CLIENT', 'outlook');
  const element = await showValue('email', 'a@b.ie');
  await expect.poll(() => element.querySelector('a')?.href).toBe('ms-outlook://emails/new?to=a%40b.ie');
});

test('updates lines and rich text when the value or the field changes', async () => {
  const element = await showValue('multiLineText', 'a\n<b>\nc');
  expect(element.innerText.trim()).toBe('a\n<b>\nc');
  // An attachment is rendered as rich text even while it's empty. The value arrives after the
  // field was set, so this covers both a new field and a new value in it.
  const item = sampleField('', { rawDisplayType: 'attachment' });
  element.item = item;
  if (item.value) item.value.value = '<i>d<script>x()</script></i>';
  await expect.poll(() => element.querySelector('.text-area i')?.outerHTML).toBe('<i>d</i>');
  element.item = undefined;
  await expect.poll(() => element.children.length).toBe(0);
});
