import { BaseComponent } from '../../widget/baseComponent.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { BatchedRefresh } from '../common/batchedRefresh.ts';
import { BusyTasks } from '../common/busyTasks.ts';
import { keepPageInPlace } from '../common/pageAnchor.ts';
import type { ContentHandler } from './content/contentHandler.ts';
import type { ListItemMaker } from './listItemMaker.ts';

/**
 * Base class of lists and trees. They load their data when they enter the page or the data changes, and release it when
 * they leave the page.
 */
export abstract class ItemsView<Options extends BaseOptions> extends BaseComponent<Options> {
  /** Contains the list element. */
  protected readonly root = this.host?.element ?? document.createElement('div');
  protected readonly tasks = new BusyTasks(this.element);
  protected abstract readonly maker: ListItemMaker;
  /** Functions that apply a changed option to the existing items, by option. All other options rebuild the items. */
  protected abstract readonly optionHandlers: ReadonlyMap<string, () => void>;
  protected content: ContentHandler | undefined;
  /** Whether the shown items come from data, not from markup. */
  protected hasRows = false;
  readonly #batchedRefresh = new BatchedRefresh(this.tasks, () => {
    if (!this.resources.aborted) this.refresh();
  });

  protected abstract startContent(): void;

  protected endContent(): void {
    this.content?.destroy();
    this.content = undefined;
  }

  /** Removes the rows of earlier data, which would otherwise be treated as markup. */
  protected dropRows(): void {
    if (this.hasRows) this.maker.clear(this.element);
    this.hasRows = false;
  }

  override widget(): HTMLElement {
    return this.root;
  }

  /** Applies changes to the options or the markup by loading the content again. */
  override refresh(): void {
    super.refresh();
    this.endContent();
    this.startContent();
  }

  override destroy(): void {
    this.dropRows();
    super.destroy();
    this.root.replaceWith(this.element);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    if (!this.host) {
      this.element.before(this.root);
      this.root.append(this.element);
    }
    this.root.classList.add('kx-component');
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    keepPageInPlace(this.root, this.element, this.resources);
    this.startContent();
  }

  protected override _ReleaseResources(): void {
    this.endContent();
    super._ReleaseResources();
  }

  /** Keeps the items when the element only moves within the page. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  protected override _SaveAttributes(element: HTMLElement): void {
    if (!this.host) this._SaveAllAttributes(element);
  }

  protected override _RestoreAttributes(): void {
    this._RestoreAllAttributes();
  }

  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    super._setOptions(values, flags);
    const names = values.map(([name]) => name);
    for (const name of names) this.optionHandlers.get(name)?.();
    if (!names.every((name) => this.optionHandlers.has(name))) this.#batchedRefresh.request();
  }
}
