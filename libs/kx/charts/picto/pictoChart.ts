/*
 * Renders items as groups of pictograms and replaces the whole picture on each render. A render
 * merges the options, counts and lays out the pictograms, builds one PictoChartItem per shown
 * item, and then restores focus, selection and highlighting on the new items. The previous picture
 * stays in place until the render finishes, so that an animation can lead from the old to the new
 * one. Items, keyboard navigation and automation read the current picture through getItems.
 */
import { BlackBoxAnimationHandler } from '../../plx/anim/blackBoxAnimationHandler.ts';
import { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Playable } from '../../plx/anim/playable.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { EventCallback, Id } from '../../plx/component/contract.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { CategoryRolloverHandler } from '../../plx/input/pointer/categoryRolloverHandler.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { PictoChartAutomation } from './pictoChartAutomation.ts';
import { PictoChartDefaults } from './pictoChartDefaults.ts';
import { PictoChartEventManager } from './pictoChartEventManager.ts';
import { PictoChartItem } from './pictoChartItem.ts';
import { PictoChartKeyboardHandler } from './pictoChartKeyboardHandler.ts';
import type { PictoChartItemOptions, PictoChartOptions } from './pictoChartOptions.ts';
import { countPictograms, getDirections, layoutPictograms, type PictoDirections } from './pictoLayout.ts';

interface Picture {
  readonly node: Container;
  readonly items: readonly PictoChartItem[];
}

/** Shows each count as a number of pictograms. */
export class PictoChart extends BaseComponent<PictoChartOptions> {
  protected override readonly Defaults: PictoChartDefaults;
  protected override EventManager: PictoChartEventManager;
  /**
   * The picture drawn last, or undefined before the first render.
   */
  #picture: Picture | undefined;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new PictoChartDefaults(context);
    this.EventManager = new PictoChartEventManager(context, callback, this);
    this.EventManager.addListeners(this);
    this.EventManager.setKeyboardHandler(new PictoChartKeyboardHandler(this.EventManager));
  }

  override getEventManager(): PictoChartEventManager {
    return this.EventManager;
  }

  override render(options?: PictoChartOptions, width = this.Width, height = this.Height): void {
    this.SetOptions(options);
    [this.Width, this.Height] = [width, height];
    this.getCtx().hideTooltips();
    this.setSelectionMode(this.Options.selectionMode);
    // New options bring their own selection. A render without options, such as one for a new size,
    // keeps what is selected now.
    const selection = options ? this.Options.selection : this.getSelectionHandler()?.getSelectedIds();
    const old = this.#picture;
    const next = this.#draw();
    // Must be set before select and highlight below, since both work on getItems, which reads this
    // field.
    this.#picture = next;
    this.addChild(next.node);
    for (const item of next.items) this.EventManager.associate(item, item);
    // Empty space is left out, so that focus can't land on it.
    this.EventManager.moveFocus(next.items.filter((item) => item.getShape() !== 'none'));
    this.select(selection ?? []);
    this.highlight(this.Options.highlightedCategories ?? []);
    // Without new options nothing is animated. The callback uses the captured old picture, because
    // the field already holds the new one.
    this.FinishRender(options && this.#animate(old, next), () => {
      if (old) this.removeChild(old.node);
      old?.node.destroy();
    });
  }

  getItems(): readonly PictoChartItem[] {
    return this.#picture?.items ?? [];
  }

  getDirections(): PictoDirections {
    const { layout, layoutOrigin } = this.Options;
    // The origin is relative to the reading direction, so a right-to-left page swaps the start and
    // end sides.
    return getDirections(layout, layoutOrigin, this.getCtx().getReadingDirection() === 'rtl');
  }

  /** Returns the duration of animations in seconds. */
  getAnimDur(): number {
    return (CSSStyle.getTimeMilliseconds(this.Options.animationDuration) ?? 0) / 1000;
  }

  override highlight(categories: readonly string[]): void {
    CategoryRolloverHandler.highlight(categories, this.getItems(), this.Options.highlightMatch === 'any');
  }

  override select(selection: readonly Id[]): void {
    this.getSelectionHandler()?.processInitialSelections(selection, this.getItems());
  }

  override getAutomation(): PictoChartAutomation {
    return new PictoChartAutomation(this);
  }

  #getShownItems(): readonly PictoChartItemOptions[] {
    const { items = [], hiddenCategories = [] } = this.Options;
    const isHidden = ({ categories, name }: PictoChartItemOptions) =>
      (categories ?? (name === undefined ? [] : [name])).some((category) => hiddenCategories.includes(category));
    return items.filter((item) => !isHidden(item));
  }

  #draw(): Picture {
    const node = new Container(this.getCtx());
    const visibleItems = this.#getShownItems();
    // Hidden items are already gone here, so they take no space and don't add to the total that
    // decides how many units a pictogram stands for.
    const counts = countPictograms(visibleItems.map(({ count = 1 }) => count));
    const total = counts.reduce((sum, count) => sum + count, 0);
    const { _defaultSize: size = 0, _gapRatio: gapRatio = 0, emptyText, translations } = this.Options;
    // Reached with no items, with counts that all come to 0, or with no area. The picture then has
    // no items, so there is nothing to focus or select.
    if (total === 0 || this.Width <= 0 || this.Height <= 0) {
      const text = emptyText ?? translations?.labelNoData ?? '';
      const space = new Rectangle(0, 0, this.Width, this.Height);
      BaseComponent.renderEmptyText(node, text, space, this.EventManager, this.Options._statusMessageStyle);
      return { node, items: [] };
    }
    const sizes = { width: this.Width, height: this.Height, size, gapRatio };
    const layout = layoutPictograms(total, sizes, this.getDirections());
    let start = 0;
    const items = visibleItems.map((item, index) => {
      // Items share one run of centers in order. With counts 3 and 2, the first takes centers 0 to
      // 2 and the second 3 and 4. An item with count 0 gets an empty slice but still becomes a
      // chart item.
      const end = start + (counts[index] ?? 0);
      const chartItem = new PictoChartItem(this, item, layout.centers.slice(start, end), layout.size);
      start = end;
      node.addChild(chartItem);
      return chartItem;
    });
    return { node, items };
  }

  /**
   * Chooses between three cases: a first picture appears as a whole, an old picture changes to the
   * new one as a whole, or, with "auto", the items are animated individually.
   */
  #animate(old: Picture | undefined, next: Picture): Playable | undefined {
    const [context, duration] = [this.getCtx(), this.getAnimDur()];
    const { animationOnDisplay, animationOnDataChange } = this.Options;
    const bounds = new Rectangle(0, 0, this.Width, this.Height);
    if (!old) return BlackBoxAnimationHandler.getInAnimation(context, animationOnDisplay, next.node, bounds, duration);
    if (animationOnDataChange !== 'auto') {
      const type = animationOnDataChange;
      return BlackBoxAnimationHandler.getCombinedAnimation(context, type, old.node, next.node, bounds, duration);
    }
    const handler = new DataAnimationHandler(context, old.node, duration);
    handler.constructAnimation(old.items, next.items);
    // If no item contributes an animation, undefined lets the render finish without one.
    return handler.getNumPlayables() > 0 ? handler.getAnimation() : undefined;
  }
}
