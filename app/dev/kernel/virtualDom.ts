/*
 * Registers a function component and measures how often it renders when its data or its place in
 * the page changes. The element is written as markup with a heading and a row template, gets its
 * visits as a property, and is then changed by the buttons. The component increments a counter,
 * which countRenderings compares before and after the work.
 */
import { registerCustomElement } from 'kxs/kxvcomponent';
import { actionsWithLog } from '../actions.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

interface Visit {
  readonly customer: string;
  readonly minutes: number;
}

interface VisitsProps {
  readonly label?: string;
  readonly visits?: readonly Visit[];
  readonly heading?: readonly object[];
  readonly visit?: (context: { readonly data: Visit }) => object;
}

/**
 * Shared by all instances of the component, so only the difference between two readings is
 * meaningful.
 */
let renderings = 0;

registerCustomElement<VisitsProps>(
  'workbench-visits',
  ({ label, visits = [], heading = [], visit }) => {
    renderings += 1;
    // With one visit, this gives the heading, the text "Visits: 1" and one filled template.
    // Without a template, the visits add nothing but undefined entries.
    return [...heading, `${label}: ${visits.length}`, ...visits.map((data) => visit?.({ data }))];
  },
  'Visits',
  {
    properties: { label: { type: 'string' }, visits: { type: 'Array<object>' } },
    slots: { heading: {}, visit: { data: {} } },
  },
  { label: 'Visits' },
);

const markup = `<workbench-visits>
  <h3 slot="heading">Today</h3>
  <template slot="visit" data-kx-as="visit">
    <p><kx-bind-text value="[[visit.data.customer]]"></kx-bind-text>,
    <kx-bind-text value="[[visit.data.minutes]]"></kx-bind-text> min</p>
  </template>
</workbench-visits>`;

export const piece: Piece = {
  title: 'Virtual-DOM elements',
  render(host) {
    const tile = make('div', { className: 'workbench-tile' });
    tile.innerHTML = markup;
    const element = tile.querySelector('workbench-visits');
    if (!element) return undefined;
    const visits: Visit[] = [{ customer: 'Brightwater Clinic', minutes: 45 }];
    // Assigns a new array each time, because a push alone would leave the property with the same
    // reference.
    const show = () => Object.assign(element, { visits: [...visits] });
    show();
    const countRenderings = async (work: () => void) => {
      const before = renderings;
      work();
      // Gives renderings that the work has only scheduled a chance to run before the counter is
      // read.
      await new Promise((resolve) => setTimeout(resolve));
      return `Rendered ${renderings - before} times`;
    };
    host.append(
      make('p', { className: 'workbench-note' }, 'A component whose heading and rows come from the page.'),
      tile,
      make('h3', {}, 'Number of renderings'),
      actionsWithLog({
        'Three more visits': () =>
          countRenderings(() => {
            // Sets the property three times in a row, so the result tells whether each change
            // leads to its own rendering.
            for (const minutes of [15, 30, 60]) {
              visits.push({ customer: `Customer ${visits.length + 1}`, minutes });
              show();
            }
          }),
        'Move the element': () => countRenderings(() => tile.append(element)),
        'Remove the element and insert it again': async () => {
          element.remove();
          // Separates removal from insertion, and keeps renderings caused by the removal out of
          // the count.
          await new Promise((resolve) => setTimeout(resolve));
          return countRenderings(() => tile.append(element));
        },
      }),
    );
    return undefined;
  },
};
