import { getPressedElement, whenReleased } from '../../kernel/dom/press.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { repeatTask } from '../../kernel/repeatTask.ts';
import type { DataProvider } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { blocksOf } from '../../providers/iteration.ts';
import { isOption, type OptionElement } from './choice.ts';

export interface OptionContext {
  /** Element of the set. */
  readonly component: HTMLElement;
  readonly index: number;
  readonly data: unknown;
}

/** Creates the `kx-option` for a row. Anything else that it returns is ignored. */
export type OptionRenderer = (context: OptionContext) => Element | null | undefined;

export interface OptionsKeys {
  readonly label?: string | null;
  readonly value?: string | null;
}

/** The set of choices, as `OptionsFromData` sees it. */
interface OptionsOwner {
  readonly root: HTMLElement;
  getKeys(): OptionsKeys;
  getRenderer(): OptionRenderer | null;
  /** Marks the set as busy until the returned function is called. */
  addBusyState(): () => void;
  replaceOptions(options: readonly OptionElement[]): void;
}

const memberOf = (row: unknown, name: string): unknown => (isPlainRecord(row) ? row[name] : undefined);

/** Keeps the options of a set in sync with the rows of a data provider. */
export class OptionsFromData {
  /** Identifies this consumer to data providers, so that they can cache data for it. */
  readonly #clientId = Symbol('choices');
  #rows: readonly unknown[] | undefined;
  #provider: DataProvider | undefined;
  #stopFollowing: (() => void) | undefined;
  readonly #renderAfterPress = () => {
    if (this.#provider) this.render();
  };

  constructor(private readonly owner: OptionsOwner) {}

  /** Reads the options from another provider. If `provider` isn't a data provider, the current options stay. */
  follow(provider: unknown): void {
    this.release();
    if (!DataProviderFeatureChecker.isDataProvider(provider)) return;
    this.#provider = provider;
    const ended = new AbortController();
    const fetch = repeatTask(() => this.#fetch(provider, ended.signal));
    provider.addEventListener('refresh', fetch);
    provider.addEventListener('mutate', fetch);
    this.#stopFollowing = () => {
      ended.abort();
      provider.removeEventListener('refresh', fetch);
      provider.removeEventListener('mutate', fetch);
    };
    fetch();
  }

  release(): void {
    this.#stopFollowing?.();
    this.#stopFollowing = undefined;
    this.#provider = undefined;
  }

  /**
   * Renders the options again from the fetched rows. Waits while the user presses an option, so that the press still
   * counts as a click.
   */
  render(): void {
    const { root } = this.owner;
    if (root.contains(getPressedElement() ?? null)) {
      whenReleased(this.#renderAfterPress);
      return;
    }
    const { value: valueKey } = this.owner.getKeys();
    const render = this.owner.getRenderer() ?? ((context) => this.#renderTextOnly(context));
    const options = this.#rows?.map((data, index) => {
      const option = render({ component: root, index, data });
      if (!isOption(option)) return undefined;
      if (!option.hasAttribute('data-kx-binding-provider')) option.setAttribute('data-kx-binding-provider', 'none');
      option.value ??= memberOf(data, valueKey ?? 'value');
      return option;
    });
    if (options) this.owner.replaceOptions(options.filter((option) => option !== undefined));
  }

  async #fetch(provider: DataProvider, ended: AbortSignal): Promise<void> {
    if (ended.aborted) return;
    const release = this.owner.addBusyState();
    try {
      const rows: unknown[] = [];
      for await (const { data } of blocksOf(provider, { clientId: this.#clientId })) rows.push(...data);
      if (ended.aborted) return;
      this.#rows = rows;
      this.render();
    } catch (error) {
      Logger.error('Failed to fetch the choices: %o', error);
    } finally {
      release();
    }
  }

  #renderTextOnly({ data }: OptionContext): OptionElement {
    const { label, value } = this.owner.getKeys();
    const option = document.createElement('kx-option');
    option.value = memberOf(data, value ?? 'value');
    option.disabled = memberOf(data, 'disabled') === true;
    option.textContent = String(memberOf(data, label ?? 'label') ?? '');
    return option;
  }
}
