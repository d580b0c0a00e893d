/*
 * Shows each progress element on a test page and reads `aria-valuenow` after each new value: 33.4
 * is rounded to 33, 120 is capped at 100, and -1, for unknown progress, removes the attribute.
 */
import 'kxs/kxprogress';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';

const page = useTestPage();

it.each(['kx-progress-bar', 'kx-progress-circle'] as const)(
  '%s reports its progress to screen readers, unless it is unknown',
  async (tag) => {
    await page.show(`<${tag} value="33.4" aria-label="Sync"></${tag}>`);
    const element = page.find(tag);
    const reportedValues: unknown[] = [];
    for (const value of [33.4, 120, -1]) {
      element.value = value;
      await page.settle();
      reportedValues.push(element.getAttribute('aria-valuenow'));
    }
    expect([element.role, element.ariaLabel, reportedValues]).toEqual(['progressbar', 'Sync', ['33', '100', null]]);
  },
);
