import axe from 'axe-core';
import { expect, test } from 'vitest';
import { travel } from './support/journey.ts';

declare global {
  interface Window {
    readonly axe: typeof axe;
  }
}

/** Shows colours as they are, also those that no text may stand on. */
const samples = '#theme/colours';

/** Runs in the page. */
async function findBarriers(): Promise<readonly string[]> {
  const { violations } = await window.axe.run(document, { runOnly: ['wcag2a', 'wcag2aa'] });
  return violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`);
}

test(
  'every piece of the workbench opens without a fault, and bars nobody',
  () =>
    travel(
      async ({ page }) => {
        await page.goto('/dev/');
        await page.evaluate(axe.source);
        const links = await page.locator('nav a').evaluateAll((all) => all.map((link) => link.getAttribute('href')));
        expect(links.length).toBeGreaterThan(30);
        const barriers: Record<string, readonly string[]> = {};
        for (const link of links) {
          if (!link || link === samples) continue;
          await page.evaluate((hash) => location.assign(hash), link);
          await page.locator('#stage > *').first().waitFor({ state: 'attached' });
          const found = await page.evaluate(findBarriers);
          if (found.length > 0) barriers[link] = found;
        }
        expect(barriers).toEqual({});
      },
      { phone: { reducedMotion: 'reduce' } },
    ),
  240_000,
);
