/*
 * Scrolls through long lists and checks how many cards they create, when they request more
 * records, and whether position and height are kept. A list grows in two steps: it first adds
 * cards for records it already has, and asks the server for another page when those run out. The
 * tests compare card counts with the requests the server has seen or with the size of the sample
 * data. Cards far from the user stay in the list as elements, but lose their content.
 */
import { createSeed } from 'crm-server';
import { expect, test } from 'vitest';
import { journeyTimeout, withList } from './support/listPage.ts';

const searchEndpoint = 'POST /searchApi/search';

test(
  'a list adds cards while the user scrolls, and requests its second page only once, in both sort orders',
  journeyTimeout,
  () =>
    withList(async (list, { server }) => {
      // The word boundary keeps other offsets out: `"offset":50` matches, but `"offset":500`
      // doesn't, because another digit follows.
      const secondPageRequests = () =>
        server.requests.to(searchEndpoint).filter(({ body }) => /"offset":50\b/.test(JSON.stringify(body)));
      await list.open('Accounts');
      for (const round of [1, 2]) {
        await expect.poll(() => list.titles()).toHaveLength(15);
        await list.scrollTo(600);
        await expect.poll(() => list.titles()).toHaveLength(19);
        // The 19 cards still come from the first page, so there is no new request: 0 in the first
        // round, and 1 left from that round in the second.
        expect(secondPageRequests()).toHaveLength(round - 1);
        await list.scrollThrough(60);
        expect(secondPageRequests()).toHaveLength(round);
        await list.scrollTo(0);
        // Starts the list over in the other order, so the next round begins with 15 cards again.
        await list.press(/Reverse order/);
      }
    }),
);

test.for([
  { name: 'Accounts', type: 'accounts', search: 'My accounts', height: 2400 },
  { name: 'Leads', type: 'leads', search: 'All leads', height: 700 },
])(
  'all $type can be reached on a screen with a height of $height px',
  journeyTimeout,
  ({ name, type, search, height }) => {
    const seed = createSeed({ accounts: 120 });
    // Taken from the sample data, because the number of leads isn't set here.
    const count = seed.resources?.[type]?.records.length ?? 0;
    return withList(
      async (list) => {
        await list.open(name);
        await list.choose('Saved search', search);
        await list.waitForTitles();
        await list.scrollThrough(count);
        expect(await list.cards.count()).toBe(count);
      },
      { server: { seed }, phone: { viewport: { width: 390, height } } },
    );
  },
);

test('going back restores the scroll position and the search', journeyTimeout, () =>
  withList(async (list, { page }) => {
    const leaveAndReturn = async () => {
      await list.open('Tasks');
      await page.goBack();
      await list.waitForScreen('Accounts');
    };
    await list.open('Accounts');
    await list.scrollThrough(70);
    // Scrolls to a card. Returns true if the cards above it have their final heights.
    const scrollToCard = () =>
      list.cards.nth(55).evaluate((card) => {
        // Measured before scrolling. If the card moves from 300 to 0, the result is false; at the
        // next attempt it stays at 0, so its position is final. The card above must also be
        // rendered, since a skipped one may still change its height.
        const { top } = card.getBoundingClientRect();
        card.scrollIntoView();
        return (
          Math.abs(card.getBoundingClientRect().top - top) < 1 &&
          card.previousElementSibling?.lastElementChild?.checkVisibility({ contentVisibilityAuto: true })
        );
      });
    await expect.poll(scrollToCard).toBe(true);
    const top = await list.topOf(55);
    await leaveAndReturn();
    // Restored positions may differ by a pixel because of rounding.
    await expect.poll(async () => Math.abs((await list.topOf(55)) - top)).toBeLessThanOrEqual(1);
    // The list has to keep growing after the return, not just show what it had before.
    await list.scrollThrough(110);

    await list.search('kerrigan');
    await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
    await leaveAndReturn();
    await expect.poll(() => list.titles()).toEqual(['Kerrigan Cold Storage']);
    await list.press('Clear search for “kerrigan”');
    await expect.poll(() => list.titles()).toHaveLength(15);
    // An empty search offers recently opened accounts, and this test hasn't opened one.
    await list.search('');
    await page.getByText('No accounts opened recently').waitFor();
  }),
);

test('a long list only draws the cards near the user, and keeps its height', journeyTimeout, () =>
  withList(
    async (list, { page }) => {
      await list.open('Accounts');
      await list.choose('Saved search', 'My accounts');
      await list.waitForTitles();
      await list.scrollThrough(240);
      const drawn = page.locator('.record-list kx-vkm-card');
      // The user has passed 240 cards, but the content of fewer than 180 may exist at a time.
      await expect.poll(() => drawn.count()).toBeLessThan(180);
      const height = () => page.locator('.record-list').evaluate((element) => element.scrollHeight);
      const heightBefore = await height();
      await list.scrollTo(0);
      await list.cards.first().locator('kx-vkm-card').waitFor();
      // The card with index 239 is far below the screen now. Its element remains, without content.
      await expect.poll(() => list.cards.nth(239).locator('kx-vkm-card').count()).toBe(0);
      // Allows one percent, so a list 24,000 pixels high may change by less than 240.
      expect(Math.abs((await height()) - heightBefore)).toBeLessThan(heightBefore / 100);
    },
    { server: { seed: createSeed({ accounts: 300 }) } },
  ),
);
