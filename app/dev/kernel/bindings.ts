/*
 * Shows a list of visits that is drawn by bindings from a view model. The buttons in the markup
 * name methods of the view model; these change observables, and the bound text, list and
 * conditions follow without any direct work on the elements. render compiles the markup, binds a
 * copy to a new view model, and returns what bind gives back so that the binding can be ended.
 */
import { compileView } from 'kxs/kxbinding';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { computed, type Observable, observable, observableArray } from 'kxs/kxobservable';
import { boundButton } from '../button.ts';
import type { Piece } from '../piece.ts';

interface Visit {
  readonly customer: string;
  readonly isDone: Observable<boolean>;
}

const customers = ['Okonkwo Cold Storage', 'Meier & Sons', 'Brightwater Clinic', 'Harbour Tools', 'Field & Vine'];

class VisitsViewModel {
  readonly visits = observableArray<Visit>();
  /**
   * Reads the list and every isDone in it, so it is recomputed when a visit is added or removed
   * and also when one is toggled. At the start it gives "0 of 3 visits done".
   */
  readonly text = computed(() => {
    const visits = this.visits.value;
    return `${visits.filter(({ isDone }) => isDone.value).length} of ${visits.length} visits done`;
  });
  #added = 0;

  constructor() {
    // Leaves out two of the five customers just to get three rounds; the names come from add. The
    // field initializers have already run here, so add exists.
    for (const _ of customers.slice(2)) this.add();
  }

  readonly add = () => {
    // The counter never goes down, so removing a visit does not repeat a name early. The remainder
    // wraps it: the sixth visit has 5 % 5 = 0 and gets the first customer again.
    const customer = customers[this.#added++ % customers.length] ?? '';
    this.visits.unshift({ customer, isDone: observable(false) });
  };

  readonly reverse = () => {
    // Assigns a reversed copy instead of turning the array in place, so the observable gets a new
    // value.
    this.visits.value = this.visits.value.toReversed();
  };

  readonly toggle = (_event: Event, { data: { isDone } }: { data: Visit }) => {
    isDone.value = !isDone.value;
  };

  readonly remove = ({ target }: Event, { data }: { data: Visit }) => {
    // The list must be found before the visit is removed, because the clicked button goes away
    // with its row. Focus then moves to the list, which can take it thanks to its tabindex of -1.
    const list = target instanceof Element ? target.closest('ol') : null;
    this.visits.remove(data);
    list?.focus();
  };
}

const markup = `
  <p class="workbench-note" role="status"><kx-bind-text value="[[text]]"></kx-bind-text></p>
  <div class="workbench-row">${boundButton('add', 'Add a visit')}${boundButton('reverse', 'Reverse the order')}</div>
  <ol class="workbench-log" tabindex="-1"><kx-bind-for-each data="[[visits]]"><template data-kx-as="visit">
    <li class="workbench-tile">
      <strong :style.text-decoration="[[visit.data.isDone.value ? 'line-through' : '']]"><kx-bind-text value="[[visit.index + 1]]"></kx-bind-text>.
        <kx-bind-text value="[[visit.data.customer]]"></kx-bind-text></strong>
      <div class="workbench-row">
        ${boundButton('toggle', "<kx-bind-text value=\"[[visit.data.isDone.value ? 'Open again' : 'Done']]\"></kx-bind-text>")}
        <kx-bind-if test="[[visit.data.isDone]]">${boundButton('remove', 'Remove')}</kx-bind-if>
      </div>
    </li>
  </template></kx-bind-for-each></ol>`;

export const piece: Piece = {
  title: 'Bindings',
  isBound: true,
  render(host) {
    const view = compileView(HtmlUtils.stringToNodeArray(markup)).copy();
    const end = view.bind({ $data: new VisitsViewModel() });
    host.append(view.content);
    return end;
  },
};
