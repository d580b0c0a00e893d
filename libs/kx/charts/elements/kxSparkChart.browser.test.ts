/*
 * Shows one spark chart and checks its drawing, its accessible name, its tooltip and the item that
 * UI tests can read. The items mix plain numbers with a record, so both forms are covered.
 */
import { expect, it } from 'vitest';
import { useTestPage } from '../../testing/page.testing.ts';
import 'kxs/kxchart';

const page = useTestPage();

it('draws a line without texts, and uses its title as tooltip and accessible name', async () => {
  const chart = await page.show('<kx-spark-chart title="Won since October"></kx-spark-chart>', {
    items: [3, 5, { value: 2, low: 1 }, 8],
  });
  await page.settle();
  expect(chart.querySelector('svg polyline')).not.toBeNull();
  expect(chart.querySelector('svg text')).toBeNull();
  expect(chart.title).toBe('');
  expect([chart.getAttribute('role'), chart.ariaLabel]).toEqual(['img', expect.stringContaining('Won since October')]);
  [...chart.querySelectorAll('rect')].at(-1)?.dispatchEvent(new MouseEvent('mousemove', { bubbles: true }));
  expect(document.querySelector('.kx-plx-datatip')?.textContent).toBe('Won since October');
  // The third item has the value 2 and the low value 1, and the getter must return the low one.
  expect(Reflect.get(chart.getDataItem(2) ?? {}, 'getFloatValue')?.()).toBe(1);
});
