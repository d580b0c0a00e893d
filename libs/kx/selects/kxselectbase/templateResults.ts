import { Context } from '../../kernel/busy/context.ts';
import { FocusUtils } from '../../kernel/focus.ts';
import { Config } from '../../kernel/l10n/config.ts';
import { type KeySet, KeySetImpl } from '../../providers/keys/keySet.ts';
import type { FilteringProvider } from './filteringProvider.ts';
import type { Results } from './results.ts';

export interface TemplateResultsOptions {
  readonly component: HTMLElement;
  readonly idSuffix: string;
  readonly template: Element;
  /** Called when the user chooses a row in the application's collection. */
  readonly onChoose: (event: Event, key: unknown) => void;
}

/** Members that the application's template can use. All except the last two can be bound in both directions. */
interface CollectionContext {
  data: FilteringProvider | null;
  searchText: string;
  selected: KeySet;
  /** Collections can set this to report the chosen row. */
  selectedItem: { readonly key?: unknown } | null;
  readonly currentRow: { rowKey: unknown };
  readonly handleRowAction: (event: Event) => void;
}

/** Shows the rows in the application's own collection, for example a table. */
export class TemplateResults implements Results {
  readonly element = document.createElement('div');
  readonly ready: Promise<void>;
  readonly #context: CollectionContext;

  constructor(private readonly options: TemplateResultsOptions) {
    const { idSuffix, onChoose } = options;
    this.element.id = `kx-searchselect-results-${idSuffix}`;
    this.element.className = 'kx-searchselect-page-results';
    this.#context = {
      data: null,
      searchText: '',
      selected: new KeySetImpl(),
      selectedItem: null,
      currentRow: { rowKey: null },
      handleRowAction: (event) => onChoose(event, keyOf(event) ?? this.currentKey),
    };
    this.ready = this.#draw();
  }

  get currentKey(): unknown {
    return this.#context.currentRow.rowKey;
  }

  set currentKey(key: unknown) {
    this.#context.currentRow.rowKey = key;
  }

  setProvider(provider: FilteringProvider): void {
    this.#context.data = provider;
  }

  prepare(searchText: string, selected: KeySet): void {
    Object.assign(this.#context, { searchText, selected });
  }

  /** The application's collection controls its own scroll position. */
  scrollTo(): void {}

  focus(): void {
    FocusUtils.focusFirstTabStop(this.element);
  }

  async #draw(): Promise<void> {
    const { component, template, onChoose } = this.options;
    const context = this.#context;
    const release = Context.getContext(component)
      .getBusyContext()
      .addBusyState({ description: "rendering the application's template" });
    try {
      const engine = await Config.__getTemplateEngine({ customElement: component, needsTrackableProperties: true });
      const define = engine.defineTrackableProperty;
      for (const name of ['data', 'searchText', 'selected'] as const) define(context, name, context[name]);
      define(context, 'selectedItem', null, () => {
        const { key } = context.selectedItem ?? {};
        if (key !== null && key !== undefined) onChoose(new Event('selectedItemChanged'), key);
      });
      define(context.currentRow, 'rowKey', context.currentRow.rowKey);
      this.element.append(...engine.execute(component, template, context));
    } finally {
      release();
    }
  }
}

/** Returns the row's key, which collections add to the event's detail. */
function keyOf(event: Event): unknown {
  const { context }: { context?: { key?: unknown } } = (event instanceof CustomEvent && event.detail) || {};
  return context?.key;
}
