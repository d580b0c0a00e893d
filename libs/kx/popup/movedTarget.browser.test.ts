/*
 * Runs real popups in a browser and checks how they behave once the page around their field has
 * changed. `open` shows a heading, a section and one control, opens the control with a click and
 * returns its popup. The tests then resize or remove the section, or add rows, and compare the
 * popup's place with the field's or with its own earlier one. They cover following the field,
 * holding still under the mouse, closing when the field leaves the window, and taps shortly after
 * a move.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxdatetimepicker';
import 'kxs/kxmenubutton';
import 'kxs/kxpopup';
import 'kxs/kxselectcombobox';
import 'kxs/kxselectsingle';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { tap } from '../testing/tap.testing.ts';

const page = useTestPage();

const towns = [
  { value: 1, label: 'Cork' },
  { value: 2, label: 'Mallow' },
];

/** Each opens a popup when its button or field is clicked. */
const controls = {
  select: '<kx-select-single label-hint="Town"></kx-select-single>',
  combobox: '<kx-combobox-one label-hint="Town"></kx-combobox-one>',
  'date picker': '<kx-input-date label-hint="Day"></kx-input-date>',
  menu: '<kx-menu-button>More<kx-menu slot="menu"><kx-option>Call</kx-option></kx-menu></kx-menu-button>',
  popup: '<button id="opener">Details</button><kx-popup id="details">Closed on Mondays</kx-popup>',
};

/**
 * One change pushes the field down and the other pulls it up, so both directions are covered.
 */
const changes = {
  'a row arrives above': () => page.find('section').insertAdjacentHTML('beforebegin', '<p>New row</p>'),
  'a section above folds away': () => page.find('section').remove(),
};

/** Waits until the page has been still for a moment. */
const settle = () => new Promise((resolve) => setTimeout(resolve, 200));
const findPopup = () => document.querySelector('[data-kx-surrogate-id] > *');
/**
 * Rounding keeps fractions of a pixel from failing the exact comparisons. A missing element gives
 * NaN instead of an error.
 */
const topOf = (element: Element | null) => Math.round(element?.getBoundingClientRect().top ?? Number.NaN);

async function open(markup: string): Promise<Element> {
  await page.show(`<h1>Visits</h1><section>Section</section><div id="field">${markup}</div>`);
  page.find('section').style.blockSize = '90px';
  // Set as properties after the markup exists, because a data provider can't be written as an
  // attribute.
  const [data, options] = [new ArrayDataProvider(towns, { keyAttributes: 'value' }), towns];
  for (const each of page.host.querySelectorAll('kx-select-single')) Object.assign(each, { data });
  for (const each of page.host.querySelectorAll('kx-combobox-one')) Object.assign(each, { options });
  await page.settle();
  const popup = page.host.querySelector('kx-popup');
  // Only markup with an `#opener` needs this listener. The other controls open their popup
  // themselves when clicked.
  page.host.querySelector('#opener')?.addEventListener('click', () => popup?.open('#opener'));
  await userEvent.click(page.find('#field :is(.kx-inputdatetime-calendar-icon, input, button)'));
  await page.settle();
  await settle();
  const opened = findPopup();
  if (!opened) throw new Error('Nothing has opened');
  return opened;
}

/**
 * Pairs each control with each change: five controls and two changes give ten cases.
 */
const controlsAndChanges = Object.entries(controls).flatMap(([control, markup]) =>
  Object.entries(changes).map(([change, apply]) => ({ control, markup, change, apply })),
);

it.each(controlsAndChanges)('the $control follows its field if $change, but not under the mouse', async (each) => {
  const popup = await open(each.markup);
  // Measured relative to the field, so it stays the same as long as both move together.
  const distance = () => topOf(popup) - topOf(page.find('#field'));
  const before = { top: topOf(popup), distance: distance() };
  each.apply();
  await expect.poll(distance).toBe(before.distance);
  // An unchanged distance alone would also pass if the field had never moved.
  expect(topOf(popup)).not.toBe(before.top);
  await userEvent.hover(popup, { force: true });
  const held = topOf(popup);
  page.host.insertAdjacentHTML('afterbegin', '<p>New row</p>');
  // Polling would succeed at once here, because the expected result is that nothing changes. A
  // fixed wait gives the popup time to move wrongly.
  await settle();
  expect(topOf(popup)).toBe(held);
  // Once the mouse has left, the popup must catch up with the move that it held back.
  await userEvent.hover(page.find('h1'), { force: true });
  await expect.poll(distance).toBe(before.distance);
});

// The page behind a menu is blocked, so a menu never closes because of its place.
it.each(Object.entries(controls))(
  'the %s closes if new rows move its field out of the window, unless it is a menu',
  async (control, markup) => {
    const popup = await open(markup);
    page.find('section').style.blockSize = '300vh';
    const isCovered = () => document.querySelector('.kx-popup-cover') !== null;
    const isMenu = control === 'menu';
    // A press that was aimed at the popup must not hit the page behind it.
    await expect.poll(() => [findPopup() !== null, isCovered()]).toEqual([isMenu, !isMenu]);
    // Matters for the menu, which is still open although its field is now below the window.
    expect(popup.getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
    // The cover is only temporary. If it stayed, the page could no longer be used.
    await expect.poll(isCovered).toBe(false);
  },
);

// `rows` and `place` count steps of 40 pixels, the height of a button. With one row and place 1,
// the tap lands 60 pixels below the old top. "Call" was there (40 to 80), but after the move
// "Edit" is. A delay of 100 ms thus expects "Call", and 500 ms expects "Edit".
it.each([
  { title: 'clicks the button that was there, not the one that is there now', rows: 1, place: 1, expected: ['Call'] },
  { title: 'clicks the button that was there, not the page behind', rows: 4, place: 1, expected: ['Call'] },
  { title: 'closes the popup if the page was there', rows: 2, place: 4, expected: ['closed'] },
  { title: 'does nothing if the user may have seen either button', rows: 1, place: 1, delay: 300, expected: [] },
  { title: 'clicks the button that is there now', rows: 1, place: 1, delay: 500, expected: ['Edit'] },
])('after new rows have moved a popup, a tap $title', async ({ rows, place, delay = 100, expected }) => {
  const buttons = ['Edit', 'Call', 'Delete'].map((name) => `<button>${name}</button>`).join('');
  const popup = await open(`<button id="opener">Details</button><kx-popup chrome="none">${buttons}</kx-popup>`);
  for (const { style } of popup.querySelectorAll('button')) style.cssText = 'display: block; block-size: 40px';
  page.host.style.minBlockSize = '600px';
  await settle();
  const events: unknown[] = [];
  popup.addEventListener('kxClose', () => events.push('closed'));
  // Clicks that reach the page instead of a button aren't recorded, so they leave the list empty.
  const noteClick = ({ target }: Event) => target instanceof HTMLButtonElement && events.push(target.textContent);
  const ended = new AbortController();
  document.addEventListener('click', noteClick, { signal: ended.signal });
  const { left, top } = popup.getBoundingClientRect();
  // Users need some time before they can aim at something in the popup.
  const now = performance.now() + 300;
  // The clock stands still while the popup moves, so the delay before the tap is exact however
  // long polling takes.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now);
  page.find('section').style.blockSize = `${90 + 40 * rows}px`;
  await expect.poll(() => topOf(popup)).toBe(Math.round(top) + 40 * rows);
  clock.mockReturnValue(now + delay);
  // Events take their time stamps from the browser's own clock, which the mock of
  // `performance.now` doesn't change.
  const eventClock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(now + delay);
  // Uses the corner measured before the move. The extra 20 pixels aim at the middle of a button.
  await tap({ x: left + 10, y: top + 40 * place + 20 });
  await settle();
  clock.mockRestore();
  eventClock.mockRestore();
  ended.abort();
  expect(events).toEqual(expected);
});
