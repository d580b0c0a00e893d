/*
 * Binds a film strip and a paging control to the same model, and checks that both follow a list
 * that grows, shrinks and is turned. The control starts without data and gets the model of the
 * strip later, so its first page request can be observed too.
 */
import { Context } from 'kxs/kxcontext';
import type { FilmStripPagingModel } from 'kxs/kxfilmstrip';
import { observable } from 'kxs/kxobservable';
import { useTestPage } from 'kxs/kxtestpage';
import { expect, it } from 'vitest';
import 'kxs/kxfilmstrip';
import 'kxs/kxpagingcontrol';

const page = useTestPage();

const view = `
  <kx-film-strip max-items-per-page="1" arrow-visibility="hidden">
    <kx-bind-for-each data="[[reports]]">
      <template><p><kx-bind-text value="[[$current.data]]"></kx-bind-text></p></template>
    </kx-bind-for-each>
  </kx-film-strip>
  <kx-paging-control data="[[paging]]" page-options.type="dots"></kx-paging-control>`;

it('pages through the items of a bound list, even when the list changes', async () => {
  const reports = observable<readonly string[]>([]);
  const paging = observable<FilmStripPagingModel | null>(null);
  await page.bind(view, { reports, paging });
  const [strip, control] = [page.find('kx-film-strip'), page.find('kx-paging-control')];
  const model = strip.getPagingModel();
  const events: number[] = [];
  // Records the first visible item after each turn.
  model.on('page', () => void events.push(model.getStartItemIndex()));
  /**
   * Shows these reports. Returns the texts of all items, the texts of the visible items, and the number of page links,
   * without the two arrows.
   */
  const changeReports = async (...next: readonly string[]) => {
    reports.value = next;
    strip.refresh();
    await page.settle();
    const items = [...strip.querySelectorAll('p')];
    const visibleTexts = items.filter((item) => item.checkVisibility()).map((item) => item.textContent);
    return [
      items.map((item) => item.textContent).join(''),
      visibleTexts.join(''),
      control.querySelectorAll('[title]').length - 2,
    ];
  };

  expect(await changeReports('A', 'B', 'C')).toEqual(['ABC', 'A', 0]);
  paging.value = model;
  // Waits for the initial request, which could otherwise merge with `page(2)` and leave no event
  // for item 0.
  await Context.getContext(control).getBusyContext().whenReady();
  expect([await control.page(2), events]).toEqual([true, [0, 2]]);
  // C moves from index 2 to 3 and stays visible, so the strip follows the item and not the number.
  expect(await changeReports('A', 'X', 'B', 'C')).toEqual(['AXBC', 'C', 4]);
  // The item shown before is gone, and the only one left appears.
  expect(await changeReports('Q')).toEqual(['Q', 'Q', 1]);
});
