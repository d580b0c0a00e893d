/*
 * Renders both progress elements on a test page and checks the width of the bar and the ARIA
 * values, above all for values outside 0 to max.
 */
import 'kx-c/progress-bar';
import 'kx-c/progress-circle';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';

const page = useTestPage();

// The width stays between 0% and 100%, but `aria-valuenow` keeps the number as given, such as 150
// of 100. Only -1 means unknown progress, so -0.5 still counts as a number.
it.each([
  [50, 200, '25%', '50', null],
  [150, 100, '100%', '150', null],
  [-0.5, 100, '0%', '-0.5', null],
  [0, 0, '0%', '0', null],
  [-1, 100, '', null, 'Copying'],
])(
  'a progress bar with the value %d of %d has the matching width and description',
  async (value, max, width, now, text) => {
    await page.show('<kx-c-progress-bar aria-valuetext="Copying"></kx-c-progress-bar>', { value, max });
    const bar = page.find('[role="progressbar"]');
    expect(page.find('.kx-progress-bar-value').style.inlineSize).toBe(width);
    expect([bar.ariaValueNow, bar.ariaValueText]).toEqual([now, text]);
  },
);

it('a circle with unknown progress has a translated description unless it is given one', async () => {
  await page.show('<kx-c-progress-circle value="-1"></kx-c-progress-circle>');
  expect(page.find('[role="progressbar"]').ariaValueText).toBe('In Progress');
  page.find('kx-c-progress-circle').setAttribute('aria-valuetext', 'Copying');
  await page.settle();
  expect(page.find('[role="progressbar"]').ariaValueText).toBe('Copying');
});
