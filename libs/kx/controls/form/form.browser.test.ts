/*
 * Exercises the form layout in a live page: labels, moved fields, column counts and spans. The
 * form reacts to added and removed fields through a mutation observer and to its width through a
 * resize listener, so many expectations poll until the form has caught up. Steps within a test
 * build on the state that earlier steps have left.
 */
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import 'kxs/kxformlayout';
import 'kxs/kxinputtext';
import 'kxs/kxlabelvalue';

const page = useTestPage();

it('kx-form-layout creates labels for its fields, including those that are added later', async () => {
  const data = { edge: observable('start'), hasMail: observable(false), name: observable('Aoife') };
  await page.bind(
    `<kx-form-layout label-edge="[[edge]]" readonly>
      <kx-input-text id="name" label-hint="Name" value="{{name}}"></kx-input-text>
      <kx-bind-if test="[[hasMail]]"><kx-input-text id="mail" label-hint="Mail"></kx-input-text></kx-bind-if>
      <p>No field</p></kx-form-layout>`,
    data,
  );
  const labels = () => [...page.host.querySelectorAll('.kx-flex-item > kx-label')].map((label) => label.textContent);
  const field = page.find('kx-input-text');
  // The form passes `start` on to its fields as `provided`, which tells the input to leave its
  // label to the form.
  expect([labels(), field.labelEdge, field.readonly]).toEqual([['Name'], 'provided', true]);
  data.hasMail.value = true;
  data.name.value = 'Niamh';
  await expect.poll(labels).toEqual(['Name', 'Mail']);
  await expect.poll(() => field.value).toBe('Niamh');
  data.hasMail.value = false;
  await page.settle();
  expect(page.host.querySelector('#mail')).toBeNull();
  // Once the binding has taken the field out, its cell holds just the generated label, and the
  // form then drops the cell.
  await expect.poll(labels).toEqual(['Name']);
  // `inside` is passed on unchanged, so the fields show their own labels and the generated ones
  // go.
  data.edge.value = 'inside';
  await expect.poll(labels).toEqual([]);
  const cells = () => page.host.querySelectorAll('.kx-flex-item').length;
  const previousCount = cells();
  field.remove();
  await expect.poll(cells).toBe(previousCount - 1);
});

it('kx-form-layout creates only one label for a field, even if it has moved several times', async () => {
  await page.show(`<kx-form-layout><p>Text</p>
    <kx-input-text label-edge="provided" label-hint="Name"></kx-input-text></kx-form-layout>`);
  const [form, field] = [page.find('.kx-form'), page.find('kx-input-text')];
  const label = () => field.parentElement?.querySelector(':scope > kx-label')?.textContent;
  for (let times = 0; times < 3; times++) {
    // This takes the field out of its cell and makes it a direct child of the form, which wraps
    // and labels it again.
    form.prepend(field);
    await expect.poll(label).toBe('Name');
  }
  // Spied on after the moves: a listener left over from a former cell would create a second label
  // for the new hint.
  const create = vi.spyOn(document, 'createElement');
  field.labelHint = 'First name';
  await expect.poll(label).toBe('First name');
  expect(create.mock.calls.filter(([tag]) => tag === 'kx-label')).toHaveLength(1);
  expect(field.getAttribute('labelled-by')).toBe(field.previousElementSibling?.id);
});

it('kx-form-layout has as many columns as fit', async () => {
  page.host.style.setProperty('--space-4', '16px');
  const markup = '<p>1</p><p>2</p><p>3</p>';
  await page.show(`<kx-form-layout max-columns="4">${markup}</kx-form-layout>`);
  const columns = () => getComputedStyle(page.find('.kx-form')).gridTemplateColumns.split(' ').length;
  page.host.style.width = '650px';
  expect(columns()).toBe(2);
  page.host.style.width = '200px';
  expect(columns()).toBe(1);
  await page.show(`<kx-form-layout columns="2" max-columns="3">${markup}</kx-form-layout>`);
  expect(columns()).toBe(2);
});

it('kx-form-layout limits the column span of a field to the available columns, and gives all labels the same width', async () => {
  page.host.style.setProperty('--space-4', '16px');
  page.host.style.width = '650px';
  const markup = `<kx-form-layout max-columns="3" label-edge="start" colspan-wrap="nowrap">
    <kx-input-text label-hint="City"></kx-input-text><kx-input-text label-hint="Street" colspan="3"></kx-input-text>
    <kx-label-value colspan="2"><span slot="label">Owner</span><span slot="value">Aoife</span></kx-label-value>
    </kx-form-layout>`;
  const form = await page.show(markup);
  const cells = () => [...form.querySelectorAll<HTMLElement>('.kx-flex-item')];
  // Drops the end line from a value such as `span 2 / auto`.
  const spans = () => cells().map(({ style }) => style.gridColumn.replace(/ \/.*/, ''));
  const labelWidths = () =>
    [...form.querySelectorAll('.kx-flex-item > kx-label')].map(({ clientWidth }) => clientWidth);
  // Two columns fit. City takes one, Street wants 3 but gets the 1 that is left, and Owner fills
  // the next row. With wrapping, Street starts a new row and gets 2.
  expect(spans()).toEqual(['span 1', 'span 1', 'span 2']);
  form.colspanWrap = 'wrap';
  expect(spans()).toEqual(['span 1', 'span 2', 'span 2']);
  const [one, other] = labelWidths();
  expect(one).toBe(other);
  page.host.style.width = '300px';
  await expect.poll(spans).toEqual(['span 1', 'span 1', 'span 1']);
});
