/*
 * Runs the slider in a browser, both as a custom element and on an input of the application. Keys
 * come from the test library, whereas pointer events are dispatched by hand at a fraction of the
 * bar. The tests compare the value shown during a movement with the one set at its end, and check
 * what happens to a movement that is interrupted.
 */
import axe from 'axe-core';
import { createWidget } from 'kxs/kxcomponentcore';
import { Slider } from 'kxs/kxslider';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const page = useTestPage();

/**
 * Collects changes as text in the order in which they happen, such as "value 5 keyup": the
 * property, its new value and the type of the event that caused it. Without such an event, the
 * text ends with "undefined".
 */
function recordEvents(element: HTMLElement): string[] {
  const events: string[] = [];
  for (const name of ['value', 'transientValue']) {
    element.addEventListener(`${name}Changed`, (event) => {
      if (!(event instanceof CustomEvent)) return;
      events.push(`${name} ${JSON.stringify(event.detail.value)} ${event.detail.originalEvent?.type}`);
    });
  }
  return events;
}

/**
 * The fraction runs from 0 at the left end of the bar to 1 at its right end, and may lie outside.
 * The bar is measured again for each event, so the same fraction is another place on the screen
 * once the slider has moved.
 */
const dispatchPointer = (target: Element, type: string, fraction: number) => {
  const { left, width, top } = page.find('.kx-slider-bar').getBoundingClientRect();
  const eventInit = {
    clientX: left + width * fraction,
    clientY: top + 1,
    pointerId: 1,
    bubbles: true,
    cancelable: true,
  };
  target.dispatchEvent(new PointerEvent(type, eventInit));
};

it('updates transientValue while a key is held, and value when it is released', async () => {
  const element = await page.show('<kx-slider label-hint="Win probability" step="5" value="0"></kx-slider>');
  const events = recordEvents(element);
  page.find('.kx-slider-thumb').focus();
  // The ">" keeps the key pressed, so there is no "keyup" event yet and the value must still be 0.
  await userEvent.keyboard('{ArrowRight>}');
  expect([element.transientValue, element.value]).toEqual([5, 0]);
  await userEvent.keyboard('{/ArrowRight}');
  expect(events).toEqual(['transientValue 5 keydown', 'value 5 keyup']);
  const { violations } = await axe.run(page.host);
  expect(violations.map(({ id }) => id)).toEqual([]);
});

// The first key press sets the value 51, and holding the key then shows 52. In the second case,
// ArrowLeft leads back to 51, so in the end the user hasn't changed anything.
it.each(['{ArrowRight}{ArrowRight>}', '{ArrowRight}{ArrowRight>}{ArrowLeft>}'])(
  'leaves the thumb that the user is moving with %s in place when the value changes',
  async (keys) => {
    const element = await page.show('<kx-slider label-hint="Win probability" value="50"></kx-slider>');
    page.find('.kx-slider-thumb').focus();
    await userEvent.keyboard(keys);
    const { transientValue } = element;
    element.value = 20;
    expect([element.transientValue, page.find('.kx-slider-thumb').ariaValueNow]).toEqual([
      transientValue,
      String(transientValue),
    ]);
    await userEvent.keyboard('{/ArrowRight}{/ArrowLeft}');
    // Without a movement, the new value applies.
    expect(element.value).toBe(transientValue === 51 ? 20 : transientValue);
  },
);

it('announces a value within its limits, even after the limits have changed', async () => {
  const element = await page.show('<kx-slider label-hint="Visits" max="20" value="17"></kx-slider>');
  // The value 17 is now above the maximum. Assistive technology must not get a number outside the
  // announced limits.
  element.max = 10;
  await page.settle();
  const { ariaValueNow, ariaValueMax } = page.find('.kx-slider-thumb');
  expect([ariaValueNow, ariaValueMax]).toEqual(['10', '10']);
});

it('mirrors the arrow keys in right-to-left languages', async () => {
  document.documentElement.dir = 'rtl';
  try {
    const element = await page.show('<kx-slider label-hint="Win probability" value="50"></kx-slider>');
    page.find('.kx-slider-thumb').focus();
    await userEvent.keyboard('{ArrowRight}');
    // In this direction the higher values are on the left, so ArrowRight goes from 50 down to 49.
    expect(element.value).toBe(49);
  } finally {
    // The attribute is on the document, so it would also affect the tests after this one.
    document.documentElement.removeAttribute('dir');
  }
});

it('keeps a value between two steps until the user moves the thumb', async () => {
  const element = await page.show('<kx-slider label-hint="Win probability" step="5" value="33"></kx-slider>');
  const events = recordEvents(element);
  // 33 is not a multiple of 5. Neither showing nor validating it may round it to 35 or report a
  // change.
  expect(await element.validate()).toBe('valid');
  expect([element.value, element.transientValue, events]).toEqual([33, 33, []]);
  element.value = 70;
  expect([element.transientValue, page.find('.kx-slider-thumb').ariaValueNow]).toEqual([70, '70']);
});

it('follows the pointer, and restores its value when the press turns into scrolling', async () => {
  const element = await page.show('<kx-slider label-hint="Discount" type="range" step="10"></kx-slider>', {
    value: { start: 10, end: 60 },
  });
  const container = page.find('.kx-slider-container');
  // Simulated pointers can't be captured.
  container.setPointerCapture = () => {};
  const events = recordEvents(element);
  // The press at 28 is aligned to 30, which is closer to the thumb at 10 than to the one at 60.
  // The pointer then goes on to 90, but the lower thumb stops at the higher one, at 60.
  dispatchPointer(container, 'pointerdown', 0.28);
  dispatchPointer(container, 'pointermove', 0.9);
  dispatchPointer(container, 'pointerup', 0.9);
  expect(element.value).toEqual({ start: 60, end: 60 });
  expect(events.at(-1)).toBe('value {"start":60,"end":60} pointerup');
  // Both thumbs are at 60, and only the higher one can follow a press at 90. Canceling must bring
  // it back to 60.
  dispatchPointer(container, 'pointerdown', 0.9);
  dispatchPointer(container, 'pointercancel', 0.9);
  expect([element.value, element.transientValue]).toEqual([
    { start: 60, end: 60 },
    { start: 60, end: 60 },
  ]);
  dispatchPointer(container, 'pointerdown', 0.1);
  dispatchPointer(container, 'pointermove', 0.3);
  // An unfinished change is discarded when the slider is disabled.
  element.disabled = true;
  dispatchPointer(container, 'pointermove', 0.4);
  dispatchPointer(container, 'pointerup', 0.4);
  expect([element.value, element.transientValue]).toEqual([
    { start: 60, end: 60 },
    { start: 60, end: 60 },
  ]);
  // A disabled slider ignores the press. Its thumb has no "tabindex" attribute, for which browsers
  // return -1.
  dispatchPointer(container, 'pointerdown', 0.1);
  expect([element.transientValue, page.find('.kx-slider-thumb').tabIndex]).toEqual([{ start: 60, end: 60 }, -1]);
});

it('follows the movement of the pointer, even if the slider moves during the drag', async () => {
  const element = await page.show('<kx-slider label-hint="Discount" value="40"></kx-slider>');
  const container = page.find('.kx-slider-container');
  container.setPointerCapture = () => {};
  dispatchPointer(container, 'pointerdown', 0.4);
  // Shifts the slider to the left by the length of its bar. The fraction 1.6 of the shifted bar is
  // the place that was 0.6 before, hence the value 60. Measuring the bar again during the drag
  // would lead to the maximum.
  element.style.translate = `${-page.find('.kx-slider-bar').getBoundingClientRect().width}px`;
  for (const type of ['pointermove', 'pointerup']) dispatchPointer(container, type, 1.6);
  expect(element.value).toBe(60);
});

it('replaces an input of the application, and restores it when destroyed', async () => {
  const host = await page.show(
    '<div><label for="rate">Rate</label><input id="rate" value="20" min="10" max="30" step="5"></div>',
  );
  // The input provides the value, the limits and the step through its attributes, and the name
  // through its label.
  const slider = createWidget(Slider, page.find('input'), {});
  const thumb = page.find('.kx-slider-thumb');
  const label = () => document.getElementById(thumb.getAttribute('aria-labelledby') ?? '')?.textContent;
  expect([thumb.ariaValueNow, thumb.ariaValueMax, label()]).toEqual(['20', '30', 'Rate']);
  thumb.focus();
  await userEvent.keyboard('{ArrowRight>}');
  // On an input, the value during the movement is in the option "rawValue" instead of
  // "transientValue".
  expect([slider.option('rawValue'), slider.option('value')]).toEqual([25, 20]);
  await userEvent.keyboard('{/ArrowRight}');
  expect(slider.option('value')).toBe(25);
  slider.option('readOnly', true);
  await userEvent.keyboard('{Home}');
  expect(slider.option('value')).toBe(25);
  slider.destroy();
  // The two children are the label and the input. The wrapper around the input is gone.
  expect([host.children.length, page.find('input').hidden]).toEqual([2, false]);
  expect(() => createWidget(Slider, document.createElement('input'), {})).toThrow('needs a value');
});
