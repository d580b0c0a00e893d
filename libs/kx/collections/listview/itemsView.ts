import { BaseComponent } from '../../widget/baseComponent.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { BusyTasks } from '../common/busyTasks.ts';
import { LateRefresh } from '../common/lateRefresh.ts';
import type { ContentHandler } from './content/contentHandler.ts';
import type { ListItemMaker } from './listItemMaker.ts';

/** The life of lists and trees: they take up their data when they enter the page or change, and let go of them when they leave. */
export abstract class ItemsView<Options extends BaseOptions> extends BaseComponent<Options> {
  /** Around the list of items. */
  protected readonly root = this.host?.element ?? document.createElement('div');
  protected readonly tasks = new BusyTasks(this.element);
  protected abstract readonly maker: ListItemMaker;
  /** By option, how it is taken over as things stand. All others have the items rebuilt. */
  protected abstract readonly followers: ReadonlyMap<string, () => void>;
  protected content: ContentHandler | undefined;
  /** Whether the items on show are rows of data. */
  protected hasRows = false;
  readonly #lateRefresh = new LateRefresh(this.tasks, () => {
    if (!this.resources.aborted) this.refresh();
  });

  protected abstract startContent(): void;

  protected endContent(): void {
    this.content?.destroy();
    this.content = undefined;
  }

  /** What is left of data would be taken for markup. */
  protected dropRows(): void {
    if (this.hasRows) this.maker.clear(this.element);
    this.hasRows = false;
  }

  override widget(): HTMLElement {
    return this.root;
  }

  /** Takes over what changed in the options or in the markup, as if the widget were new. */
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
    this.startContent();
  }

  protected override _ReleaseResources(): void {
    this.endContent();
    super._ReleaseResources();
  }

  /** What only moves keeps its items. */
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
    for (const name of names) this.followers.get(name)?.();
    if (!names.every((name) => this.followers.has(name))) this.#lateRefresh.request();
  }
}
