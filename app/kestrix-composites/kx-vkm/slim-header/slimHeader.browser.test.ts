/*
 * Tests the slim header in a real browser, by pressing its controls and comparing the events and
 * the logged gestures. `showHeader` renders a header and collects its events from then on, and
 * `openSearch` builds on it for tests that control the time. Most checks compare the whole list of
 * events, so an extra event fails a test just as a missing one does.
 */
import { observable } from 'kxs/kxobservable';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Runtime } from 'vkcore';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import type { SlimHeaderElement, SlimHeaderProps } from './index.ts';
import { metadata } from './metadata.ts';
import './index.ts';

const { show, gestures, phone } = useElementPage();

/**
 * `props` are merged over a default title and object name, while `more` replaces whole properties
 * of the element, such as `allowSearch`.
 */
async function showHeader(props: SlimHeaderProps = {}, more: Partial<SlimHeaderElement> = {}) {
  const header = await show('kx-vkm-slim-header', {
    allowSearch: 'text',
    props: { title: { value: 'Contacts' }, objectName: 'contacts', ...props },
    ...more,
  });
  return { header, events: collectEvents(header, ...Object.keys(metadata.events ?? {})) };
}

/**
 * Locators search the page anew on each use, so this one can be created before there is a header,
 * and can also show that the field is gone.
 */
const field = page.getByRole('textbox', { name: 'Search' });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const loggedGestures = () => gestures().map(({ type, objectName }) => `${type} ${objectName}`);

describe('the search', () => {
  /** After this, time only passes when the test advances it. */
  async function openSearch() {
    const shown = await showHeader();
    await press('Search this list');
    await expect.element(field).toHaveFocus();
    // The timers are replaced only after the field has the focus, because the header sets that
    // focus with a timeout of its own. Faked earlier, that timeout would never fire.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    return shown;
  }

  it('reports the typed text a second after the last key', async () => {
    const { events } = await openSearch();
    // Each key comes 999 ms after the previous one and has to restart the delay. Otherwise the
    // report of "a" would fire 1 ms into the wait after "b", and the list of events wouldn't be
    // empty below.
    for (const letter of 'abc') {
      await userEvent.keyboard(letter);
      vi.advanceTimersByTime(999);
    }
    expect(events).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(events).toEqual([['searchAction', { searchText: 'abc', clearedText: false }]]);
  });

  it('still reports that the user has cleared the field when they type a new text', async () => {
    const { events } = await openSearch();
    await userEvent.keyboard('a');
    // Clearing changes the text to an empty one, which restarts the delay. So "a" is never
    // reported, and the first event has the empty text.
    await page.getByRole('button', { name: /clear/i }).click();
    vi.advanceTimersByTime(1000);
    await userEvent.keyboard('b');
    vi.advanceTimersByTime(1000);
    // Both reports have `clearedText: true`, since only a cancel takes the flag back.
    expect(events).toEqual(['', 'b'].map((searchText) => ['searchAction', { searchText, clearedText: true }]));
    expect(loggedGestures()).toEqual(['header_search_open contacts', 'header_search_clear contacts']);
  });

  // Each row holds a name, the step that ends the typing, the details expected afterwards and
  // whether the field is still there.
  it.each<[string, (header: SlimHeaderElement) => unknown, readonly object[], boolean]>([
    ['the Enter key', () => userEvent.keyboard('{Enter}'), [{ searchText: 'ab' }], true],
    ['a cancel', () => press('Cancel'), [{ searchText: '', searchCancelled: true }], false],
    ['a reset', (header) => Object.assign(header, { resetFlag: true }), [], false],
  ])('drops the pending report of a typed text after %s', async (_, endTyping, details, staysOpen) => {
    const { header, events } = await openSearch();
    await userEvent.keyboard('ab');
    // From here on every media query matches, so the result doesn't depend on the device that runs
    // the test.
    vi.spyOn(window, 'matchMedia').mockReturnValue(matchMedia('all'));
    await endTyping(header);
    // Five times the typing delay, so a report that was still pending would show up. The async
    // variant also lets promises settle between the timers.
    await vi.advanceTimersByTimeAsync(5000);
    // The details have no `clearedText`, which tells the immediate report after Enter from a
    // delayed one.
    expect(events).toEqual(details.map((detail) => ['searchAction', detail]));
    expect(field.query() !== null).toBe(staysOpen);
    // The phone's keyboard closes when the field loses the focus.
    expect(document.activeElement?.localName).not.toBe('input');
  });

  it('scans a barcode if the screen asks for that, and explains why a scan failed', async () => {
    const { events } = await showHeader({}, { allowSearch: 'scan' });
    // The first scan fails and must lead to a dialog but to no event, as the list compared at the
    // end shows.
    phone().camera.answer(() => {
      throw new Error('The camera is broken');
    });
    await press('Scan');
    await expect.element(page.getByRole('alertdialog')).toBeVisible();
    await press('OK');

    const { files, fileUrls } = Runtime.current.platform;
    const place = { root: 'temp', path: 'code.png' } as const;
    // The stubbed detector below finds the same code in any picture, so a blank one of a single
    // pixel is enough.
    await files.write(place, (await new OffscreenCanvas(1, 1).getContext('2d')?.canvas.convertToBlob()) ?? new Blob());
    phone().camera.answer(() => ({ path: fileUrls.of(place) }));
    vi.stubGlobal(
      'BarcodeDetector',
      class {
        static getSupportedFormats = async () => ['ean_13'];
        detect = async () => [{ rawValue: 'A-17' }];
      },
    );
    await press('Scan');
    await expect.poll(() => events).toEqual([['searchAction', { searchText: 'A-17' }]]);
    // A scanned text is reported directly, without opening the search field.
    expect(field.query()).toBeNull();
  });
});

describe('the secondary action', () => {
  it('offers its actions, one of which opens the search', async () => {
    const actions = [
      { label: 'Find', value: 'SEARCHLIST' },
      { label: 'Map', value: 'MAP' },
    ];
    // With `allowSearch: 'none'`, the menu entry is the only way to the search here.
    const { events } = await showHeader({ secondaryAction: { actions: observable(actions) } }, { allowSearch: 'none' });
    // "Close" is only logged, "Map" is emitted, and "Find" opens the search inside the header.
    // That leaves a single event, for "Map".
    for (const choice of ['Close', 'Map', 'Find']) {
      await press('Actions');
      await press(choice);
    }
    await expect.element(field).toHaveFocus();
    expect(events).toEqual([['secondaryAction', actions[1]]]);
    // Only the first round is compared, as each later opening of the menu logs another gesture.
    expect(loggedGestures().slice(0, 2)).toEqual([
      'header_open_secondary_actions contacts',
      'header_action_close contacts',
    ]);
  });

  it('updates when the screen changes its observables', async () => {
    const [labelSingular, label] = [observable('Contact'), observable('')];
    const hidden = observable(false);
    const { header, events } = await showHeader({
      title: { value: observable('People'), labelSingular },
      secondaryAction: { icon: 'plus', label, hidden, actions: [] },
    });
    await press('Create Contact');
    labelSingular.value = '';
    await press('Create People');
    // An empty list of actions counts as no menu, so each press emits the event with null.
    expect(events).toEqual(Array(2).fill(['secondaryAction', null]));
    label.value = 'Save';
    await expect.element(button('Create People')).not.toBeInTheDocument();
    // The label has moved the action to the footer. It's no longer in the header, but still counts
    // as present.
    expect(header.querySelector('.no-secondary-action')).toBeNull();
    hidden.value = true;
    await expect.poll(() => header.querySelector('.slim-header.has-search.no-secondary-action')).not.toBeNull();
  });
});

it('emits events for its other controls, and accepts an observable as its title', async () => {
  const [share, mine] = [{ label: 'Share' }, { label: 'Mine' }];
  const { events } = await showHeader(
    {
      title: observable('Reports'),
      primaryAction: { icon: 'chevron_left' },
      savedSearch: { label: 'All', choices: [mine] },
    },
    { otherActions: [share] },
  );
  await page.getByRole('heading', { name: 'Reports' }).click();
  // "Share" and "Mine" are entries of the sheets that "More actions" and "All" open, so each has
  // to follow its opener.
  for (const name of ['Back', 'More actions', 'Share', 'All', 'Mine']) await press(name);
  expect(events).toEqual([
    ['titleAction', null],
    ['primaryAction', null],
    ['otherAction', { action: share }],
    ['toggleSavedSearch', null],
    ['changeSavedSearch', mine],
  ]);
  // This menu is logged with the title, not with the object name "contacts" that `showHeader`
  // sets.
  expect(loggedGestures()).toEqual(['header_open_secondary_actions Reports']);
});
