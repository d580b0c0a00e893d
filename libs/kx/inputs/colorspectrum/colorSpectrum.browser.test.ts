/*
 * Checks the color spectrum in a browser, with real key presses and simulated pointers. Each test
 * renders the element through `show`, which also logs the change events of `value` and
 * `transientValue` together with the type of the event that caused them. The rule behind most
 * assertions is that `transientValue` follows the user at once, while `value` waits until the key
 * or pointer is released.
 */
import axe from 'axe-core';
import { Color } from 'kxs/kxcolor';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxcolorspectrum';

const page = useTestPage();

/**
 * The red part of this color is 0.25 × 255, rounded to 64, which a test below compares with.
 */
const blue = new Color({ h: 210, s: 50, l: 50 });

async function show(properties: Partial<HTMLElementTagNameMap['kx-color-spectrum']> = {}) {
  const element = await page.show('<kx-color-spectrum label-hint="Marker"></kx-color-spectrum>', properties);
  const events: string[] = [];
  for (const name of ['value', 'transientValue']) {
    element.addEventListener(`${name}Changed`, (event) => {
      // A change made by code has no original event and is logged as `value undefined`, for
      // example.
      if (event instanceof CustomEvent) events.push(`${name} ${event.detail.originalEvent?.type}`);
    });
  }
  return { element, events };
}

/**
 * Reads the shade from the style properties of the widget, because the color itself can't tell the
 * saturation of black or white. `50%` is parsed to 50.
 */
const getShade = ({ style }: HTMLElement) =>
  ['saturation', 'lightness'].map((name) =>
    Math.round(Number.parseFloat(style.getPropertyValue(`--kx-colorspectrum-${name}`))),
  );

it('changes its value only when the key is released', async () => {
  const { element, events } = await show({ value: blue });
  page.find('.kx-colorspectrum-thumb').focus();
  // The `>` keeps the key down, so the choice is still unfinished in the next assertion.
  await userEvent.keyboard('{PageUp>}');
  expect([String(element.transientValue), element.value]).toEqual(['rgba(255, 255, 255, 1)', blue]);
  await userEvent.keyboard('{/PageUp}');
  expect([String(element.value), events]).toEqual([
    'rgba(255, 255, 255, 1)',
    ['transientValue keydown', 'value keyup'],
  ]);
  // White has no hue and no saturation, but the user's choice of both is kept.
  await userEvent.keyboard('{PageDown}');
  expect(getShade(page.find('.kx-colorspectrum-container'))).toEqual([50, 0]);
  const { violations } = await axe.run(page.host);
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)).toEqual([]);
});

it('updates its color from the pointer, the sliders and the value', async () => {
  const { element, events } = await show({ value: blue });
  const area = page.find('.kx-colorspectrum-spectrum');
  // Simulated pointers can't be captured.
  area.setPointerCapture = () => {};
  const { left, bottom, width, height } = area.getBoundingClientRect();
  // `x` and `y` are fractions of the area, with `y` counted from the bottom: (1, 0.5) is the right
  // edge at half height.
  const firePointerEvent = (type: string, x: number, y: number) =>
    area.dispatchEvent(
      new PointerEvent(type, {
        clientX: left + width * x,
        clientY: bottom - height * y,
        pointerId: 1,
        cancelable: true,
      }),
    );
  firePointerEvent('pointerdown', 1, 0.5);
  // An `x` of 2 lies beyond the right edge. Full saturation at half lightness leaves no red in
  // this hue, hence the 0 below.
  firePointerEvent('pointermove', 2, 0.5);
  expect(element.value).toBe(blue);
  firePointerEvent('pointerup', 2, 0.5);
  expect([element.value?.getRed(), blue.getRed()]).toEqual([0, 64]);
  expect(events.at(-1)).toBe('value pointerup');
  const { value } = element;
  firePointerEvent('pointerdown', 1, 0.5);
  // Disabling in the middle of a drag discards the choice, so the later move and release must
  // leave both values as they were.
  element.disabled = true;
  for (const type of ['pointermove', 'pointerup']) firePointerEvent(type, 0.2, 0.5);
  expect([element.value, element.transientValue]).toEqual([value, value]);
  element.disabled = false;

  const [hue, opacity] = element.querySelectorAll('kx-slider');
  expect([Math.round(hue?.value as number), opacity?.value]).toEqual([210, 1]);
  element.querySelector<HTMLElement>('.kx-colorspectrum-hue .kx-slider-thumb')?.focus();
  await userEvent.keyboard('{Home}');
  expect(String(element.value)).toMatch(/^rgba\(25\d, \d, \d, 1\)$/);
  element.querySelector<HTMLElement>('.kx-colorspectrum-opacity .kx-slider-thumb')?.focus();
  await userEvent.keyboard('{Home}');
  expect(element.value?.getAlpha()).toBe(0);
  // The color that the user is choosing stays when the value changes.
  await userEvent.keyboard('{End>}');
  // Arrives while End is still down. The release then commits the chosen color, not this one.
  element.value = new Color('rgba(9, 9, 9, 0.5)');
  await userEvent.keyboard('{/End}');
  expect(String(element.value)).toMatch(/^rgba\(25\d, \d, \d, 1\)$/);

  events.length = 0;
  element.value = blue;
  expect([Math.round(hue?.value as number), opacity?.value]).toEqual([210, 1]);
  // Just one event for each property: the sliders follow the new color without reporting a choice
  // of their own.
  expect(events).toEqual(['value undefined', 'transientValue undefined']);
});

it('has no value until the user chooses a color, and can be disabled', async () => {
  const { element, events } = await show();
  // The field shows black here, but that must neither become the value nor fire an event.
  expect([await element.validate(), element.value ?? null, events]).toEqual(['valid', null, []]);
  element.disabled = true;
  const thumb = page.find('.kx-colorspectrum-thumb');
  thumb.dispatchEvent(new KeyboardEvent('keydown', { key: 'Home' }));
  // A `div` without a `tabindex` attribute reports a `tabIndex` of -1.
  expect([thumb.tabIndex, events]).toEqual([-1, []]);
  expect(element.getNodeBySubId({ subId: 'kx-spectrum-thumb' })).toBe(thumb);
  const bar = element.getNodeBySubId({ subId: 'kx-hue-slider-bar' });
  expect(bar && element.getSubIdByNode(bar)).toEqual({ subId: 'kx-hue-slider-bar' });
});

it('restores its color when a press on a slider turns into scrolling', async () => {
  const { element } = await show({ value: blue });
  const slider = page.find('.kx-colorspectrum-opacity .kx-slider-container');
  slider.setPointerCapture = () => {};
  const { left: clientX } = slider.getBoundingClientRect();
  const press = (type: string) =>
    slider.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true, cancelable: true }));
  press('pointerdown');
  // The press is at the left end of the slider, where the opacity is 0.
  expect(element.transientValue?.getAlpha()).toBe(0);
  press('pointercancel');
  expect([element.transientValue?.getAlpha(), element.value]).toEqual([1, blue]);
});
