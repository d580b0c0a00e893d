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
  model.on('page', () => void events.push(model.getStartItemIndex()));
  const change = async (...next: readonly string[]) => {
    reports.value = next;
    strip.refresh();
    await page.settle();
    const all = [...strip.querySelectorAll('p')];
    const seen = all.filter((item) => item.checkVisibility()).map((item) => item.textContent);
    return [
      all.map((item) => item.textContent).join(''),
      seen.join(''),
      control.querySelectorAll('[title]').length - 2,
    ];
  };

  expect(await change('A', 'B', 'C')).toEqual(['ABC', 'A', 0]);
  paging.value = model;
  await Context.getContext(control).getBusyContext().whenReady();
  expect([await control.page(2), events]).toEqual([true, [0, 2]]);
  expect(await change('A', 'X', 'B', 'C')).toEqual(['AXBC', 'B', 4]);
  expect(await change('Q')).toEqual(['Q', 'Q', 1]);
});
