/*
 * Registers three composite elements and shows them in use. They differ in where their state
 * lives: the counter keeps it in the properties of each element, the shared one in an observable
 * outside the elements, and the panel has no state but takes in content from the page. render
 * registers them first and then adds plain markup with their tags.
 */
import { Composite, type ViewModelContext } from 'kxs/kxcomposite';
import { observable } from 'kxs/kxobservable';
import { boundButton } from '../button.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

interface CounterProperties {
  label: string;
  count: number;
}

/**
 * Registered as a class, so each element gets an instance of its own with its own context.
 */
class CounterViewModel {
  constructor(private readonly context: ViewModelContext<CounterProperties>) {}

  readonly increase = () => {
    // Writes to the element's property instead of a private field, so the view, which is bound to
    // $properties.count, shows the new number.
    this.context.properties.count += 1;
  };
}

const css = `
  workbench-counter, workbench-shared, workbench-panel { display: block; }
  .workbench-counted { display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); }
`;

function registerAll(): void {
  Composite.register('workbench-counter', {
    css,
    viewModel: CounterViewModel,
    view: `<div class="workbench-counted">
      <span><kx-bind-text value="[[$properties.label]]"></kx-bind-text>:
      <strong data-kx-subid="count"><kx-bind-text value="[[$properties.count]]"></kx-bind-text></strong></span>
      ${boundButton('increase', 'One more')}
    </div>`,
    metadata: { properties: { label: { type: 'string', value: 'Visits' }, count: { type: 'number', value: 0 } } },
  });
  // Lives outside the elements and is captured by the view model below.
  const total = observable(0);
  // Here the view model is one object, not a class, so the elements share it: a press in either
  // one raises the total in both.
  Composite.register('workbench-shared', {
    viewModel: {
      total,
      increase: () => {
        total.value += 1;
      },
    },
    view: `<div class="workbench-counted">
      <span>Total: <strong><kx-bind-text value="[[total]]"></kx-bind-text></strong></span>
      ${boundButton('increase', 'One more')}
    </div>`,
    metadata: {},
  });
  // The view is an array of nodes instead of a string. The kx-bind-slot element marks where the
  // children of the panel go, and the empty slot name in the metadata declares the default slot.
  Composite.register('workbench-panel', {
    view: [
      make('strong', { textContent: 'The page’s content follows:' }),
      document.createElement('kx-bind-slot'),
      make('small', { textContent: 'The view of this element consists of nodes.' }),
    ],
    metadata: { slots: { '': {} } },
  });
}

export const piece: Piece = {
  title: 'Composites',
  render(host) {
    registerAll();
    const show = (title: string, markup: string) => {
      const tile = make('div', { className: 'workbench-tile' });
      tile.innerHTML = markup;
      host.append(make('h3', {}, title), tile);
    };
    // The first counter takes the defaults, Visits and 0. The second starts at 12, and one press
    // takes it to 13 without touching the first.
    show(
      'A view model for each element',
      '<workbench-counter></workbench-counter><workbench-counter label="Orders" count="12"></workbench-counter>',
    );
    show('One view model for all', '<workbench-shared></workbench-shared><workbench-shared></workbench-shared>');
    show(
      'With a slot, and another composite in it',
      '<workbench-panel><workbench-counter label="Samples"></workbench-counter></workbench-panel>',
    );
  },
};
