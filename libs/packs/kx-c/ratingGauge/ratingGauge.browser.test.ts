/*
 * Drives the rating gauge with dispatched key and pointer events, plus mouse input from the
 * browser in one test, and compares the number on the slider with the element's properties. The
 * two differ while the user is choosing: the slider shows the preview, `value` the stored rating.
 * `showGauge` logs property changes in `events`, which all tests share and which is emptied before
 * each one.
 */
import 'kx-c/rating-gauge';
import { useTestPage } from 'kxs/kxtestpage';
import { beforeEach, expect, it } from 'vitest';
import { cdp } from 'vitest/browser';

const page = useTestPage();
const events: unknown[] = [];

const getShownValue = () => page.find('[role="slider"]').ariaValueNow;

async function press(key: string): Promise<void> {
  page.find('[role="slider"]').dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  await page.settle();
}

/**
 * Sends the event to the middle of a star, given that the gauge has five: star 4 is at (4 - 0.5) /
 * 5 = 70% of the width.
 */
async function sendPointerEvent(type: string, star: number): Promise<void> {
  const scale = page.find('[role="slider"]');
  // Real pointers can be captured, but not those of the test.
  scale.setPointerCapture = () => {};
  const { left, width, top } = scale.getBoundingClientRect();
  const clientX = left + (width / 5) * (star - 0.5);
  scale.dispatchEvent(new PointerEvent(type, { clientX, clientY: top + 1, bubbles: true }));
  await page.settle();
}

async function showGauge(markup: string) {
  await page.show(markup);
  const gauge = page.find('kx-c-rating-gauge');
  // The listeners are added once `show` is done, so `events` holds nothing from before.
  for (const name of ['value', 'transientValue', 'changed'] as const) {
    gauge.addEventListener(`${name}Changed`, (event) => {
      if (event instanceof CustomEvent) events.push(`${name} ${event.detail.value}`);
    });
  }
  return gauge;
}

beforeEach(() => {
  events.length = 0;
});

it('a rating gauge previews the value under the pointer, and stores it when the pointer is released', async () => {
  const gauge = await showGauge('<kx-c-rating-gauge value="2"></kx-c-rating-gauge>');
  await sendPointerEvent('pointermove', 4);
  expect([getShownValue(), gauge.value, events]).toEqual(['4', 2, ['transientValue 4']]);
  await sendPointerEvent('pointerleave', 4);
  expect(getShownValue()).toBe('2');
  await sendPointerEvent('pointerdown', 3);
  await sendPointerEvent('pointerup', 3);
  await sendPointerEvent('pointerleave', 3);
  expect([getShownValue(), gauge.value, gauge.transientValue]).toEqual(['3', 3, null]);
  // Leaves out the two earlier events, from star 4 and from leaving. The value is stored before
  // `changed` is set, and the preview ends last.
  expect(events.slice(2)).toEqual(['transientValue 3', 'value 3', 'changed true', 'transientValue null']);
  gauge.value = 1;
  await page.settle();
  expect(getShownValue()).toBe('1');
});

it('a press chooses a star of the pressed rating gauge, even if the gauges move before the release', async () => {
  await page.show('<kx-c-rating-gauge></kx-c-rating-gauge><br><kx-c-rating-gauge></kx-c-rating-gauge>');
  const gauges = [...document.querySelectorAll('kx-c-rating-gauge')];
  const { x, y, width, height } = page.find('[role="slider"]').getBoundingClientRect();
  // Goes through the browser, because the pointer of a dispatched event can't be captured. The
  // middle of the gauge lies in star 3 of 5.
  const sendMouse = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', clickCount: number) =>
    cdp().send('Input.dispatchMouseEvent', { type, x: x + width / 2, y: y + height / 2, button: 'left', clickCount });
  await sendMouse('mousePressed', 1);
  // Moves the pressed gauge 200 pixels down while the mouse stays where it was.
  page.find('[role="slider"]').style.marginTop = '200px';
  await page.settle();
  await sendMouse('mouseMoved', 0);
  await sendMouse('mouseReleased', 1);
  await page.settle();
  expect(gauges.map(({ value }) => value)).toEqual([3, 0]);
});

it('a rating gauge can be used with the keyboard alone', async () => {
  const gauge = await showGauge('<kx-c-rating-gauge value="2" step="0.5"></kx-c-rating-gauge>');
  // Each key starts from the result of the one before, so ArrowLeft goes from 5 to 4.5. Enter then
  // stores that last value.
  for (const [key, value] of [
    ['ArrowRight', '2.5'],
    ['Home', '0'],
    ['End', '5'],
    ['ArrowLeft', '4.5'],
  ] as const) {
    await press(key);
    expect(getShownValue()).toBe(value);
  }
  await press('Enter');
  expect(gauge.value).toBe(4.5);
});

it('a rating gauge keeps a value chosen with the keyboard when the mouse moves over it and leaves', async () => {
  const gauge = await showGauge('<kx-c-rating-gauge value="3"></kx-c-rating-gauge>');
  await press('ArrowLeft');
  // Leaving goes back to 2, the choice made with the keyboard, not to the stored 3.
  await sendPointerEvent('pointermove', 4);
  await sendPointerEvent('pointerleave', 4);
  expect(getShownValue()).toBe('2');
  // Moving on with Tab stores the choice, as Enter does.
  await press('Tab');
  expect(gauge.value).toBe(2);
});

it.each(['readonly', 'disabled'])(
  'a rating gauge ignores the keyboard and the pointer while it is %s',
  async (state) => {
    await showGauge(`<kx-c-rating-gauge value="2" ${state}></kx-c-rating-gauge>`);
    await press('End');
    await press('Enter');
    await sendPointerEvent('pointermove', 4);
    expect([getShownValue(), events]).toEqual(['2', []]);
  },
);

it('a rating gauge shows its value again when it is disabled while the user is choosing', async () => {
  const gauge = await showGauge('<kx-c-rating-gauge value="2"></kx-c-rating-gauge>');
  // Previews 3, which the gauge has to drop once it is disabled.
  await press('ArrowRight');
  gauge.disabled = true;
  await page.settle();
  expect([getShownValue(), gauge.transientValue]).toEqual(['2', null]);
});
