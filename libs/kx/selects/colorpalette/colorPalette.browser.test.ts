/*
 * Tests the color palette element in a browser, through its properties, its widget and real
 * clicks. The tests share a helper that shows an element with two swatches and records its change
 * events. Changes made through the widget, a new palette and moves in the document are followed by
 * `page.settle()` before the result is checked.
 */
import axe from 'axe-core';
import { Color } from 'kxs/kxcolor';
import { ColorPalette, type Swatch } from 'kxs/kxcolorpalette';
import { getWidget } from 'kxs/kxcomponentcore';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

const [red, green, blue] = ['#ff0000', '#008000', '#0000ff'].map((color) => new Color(color));
const swatch = (label: string, color = Color.BLACK): Swatch => ({ label, color });
const palette = [swatch('Red', red), swatch('Green', green)];

/**
 * Queried anew on each call, since the swatches can change during a test.
 */
const items = () => [...page.host.querySelectorAll<HTMLElement>('.kx-listview-item')];
const chosenLabels = () =>
  items().flatMap((item) => (item.classList.contains('kx-selected') ? [item.textContent] : []));

async function show(properties: Partial<HTMLElementTagNameMap['kx-color-palette']> = {}) {
  const element = await page.show('<kx-color-palette label-hint="Label"></kx-color-palette>', {
    palette,
    ...properties,
  });
  // Holds the property's name, the new value and whether an original event came with it. The
  // listeners are added once the element is shown, so the list starts with the changes a test
  // makes.
  const events: unknown[] = [];
  for (const name of ['value', 'palette']) {
    element.addEventListener(`${name}Changed`, (event) => {
      if (event instanceof CustomEvent)
        events.push([name, event.detail.value, event.detail.originalEvent !== undefined]);
    });
  }
  return { element, events };
}

it('takes the pressed color as its value, and keeps it when the color is pressed again', async () => {
  // This color is a different object from the swatch's "#008000", so the swatch has to be found by
  // its color and not by identity.
  const { element, events } = await show({ value: new Color('green') });
  expect(chosenLabels()).toEqual(['Green']);
  const [first] = items();
  if (!first) throw new Error('There are no swatches.');
  await userEvent.click(first);
  // `userEvent` looks for the swatch by its text, which now includes the check icon.
  first.click();
  expect([element.value, chosenLabels(), events]).toEqual([red, ['Red'], [['value', red, true]]]);
  // No swatch has this color, so none may stay selected.
  element.value = blue;
  expect(chosenLabels()).toEqual([]);
  const { violations } = await axe.run(page.host);
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)).toEqual([]);
});

it('reports several added and removed colors with a single event', async () => {
  const { element, events } = await show();
  const widget = getWidget(element, ColorPalette);
  // Red, Green gains Blue, loses it again by its index 2 and gains it once more. Red is then
  // removed by its color, and -1 matches nothing, which leaves Green, Blue.
  widget?.add(swatch('Blue', blue));
  widget?.remove(2);
  widget?.add(swatch('Blue', blue));
  widget?.remove(new Color('red'));
  widget?.remove(-1);
  await page.settle();
  const expected = [swatch('Green', green), swatch('Blue', blue)];
  // The single event has no original event, because the changes came from code and not from the
  // user.
  expect([element.palette, events, items().map(({ textContent }) => textContent)]).toEqual([
    expected,
    [['palette', expected, false]],
    ['Green', 'Blue'],
  ]);
  element.palette = [swatch('Night')];
  await page.settle();
  expect(items().map(({ textContent }) => textContent)).toEqual(['Night']);
});

it('keeps its colors when it is removed and added again, and can be disabled', async () => {
  const { element } = await show({ value: red, disabled: true });
  element.remove();
  // Settling here lets the element deal with its removal before it is added again.
  await page.settle();
  page.host.append(element);
  await page.settle();
  expect(chosenLabels()).toEqual(['Red']);
  // Clicks Green, which must not replace red while the element is disabled.
  items()[1]?.click();
  expect(element.value).toBe(red);
});
