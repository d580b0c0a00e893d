/*
 * Shows a tiny chart by wrapping an ordinary one. Each render translates the options for the inner
 * chart, draws it within an inset, and then connects an invisible area on top with a new peer that
 * holds the tooltip. The inner chart answers with a ready event, which may come before or after
 * the end of the render, so two flags decide which side reports completion. Keyboard events, the
 * accessible label and the automation work with the outer component, and only the automation asks
 * the inner chart for colors.
 */
import { Automation } from '../../plx/component/automation.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import { BaseComponentDefaults } from '../../plx/component/baseComponentDefaults.ts';
import type { ComponentEvent, EventCallback, Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import { EventManager } from '../../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../../plx/input/keyboard/keyboardEvent.ts';
import { KeyboardHandler } from '../../plx/input/keyboard/keyboardHandler.ts';
import { SimpleObjPeer } from '../../plx/input/simpleObjPeer.ts';
import { AriaUtils } from '../../plx/scene/ariaUtils.ts';
import type { Context } from '../../plx/scene/context.ts';
import { Displayable } from '../../plx/scene/displayable.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { SelectionEffectUtils } from '../../plx/shapes/selectionEffectUtils.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { NoClonePaths } from '../../plx/util/jsonUtils.ts';
import { ResourceUtils } from '../../plx/util/resourceUtils.ts';
import { Chart } from '../chart/chart.ts';
import { strings } from '../chart/chartTexts.ts';
import { getColor } from '../chart/style/colors.ts';
import { getInset, type SparkChartOptions, type SparkItem, toChartOptions } from './sparkOptions.ts';

class SparkChartDefaults extends BaseComponentDefaults<SparkChartOptions> {
  constructor(context: Context) {
    super(
      {
        mirel: {
          skin: CSSStyle.SKIN_MIREL,
          type: 'line',
          animationOnDisplay: 'none',
          animationOnDataChange: 'none',
          visualEffects: 'auto',
          baselineScaling: 'min',
          barSpacing: 'auto',
          lineWidth: 1,
          lineStyle: 'solid',
          lineType: 'straight',
          markerSize: 5,
          markerShape: 'auto',
          barGapRatio: 0.25,
          referenceObjects: [],
          translations: strings,
        },
      },
      context,
    );
  }

  override getNoCloneObject(): NoClonePaths {
    return { items: true };
  }
}

/** Only shows and hides the chart's single tooltip. */
class SparkChartEventManager extends EventManager<SparkChart> {
  /**
   * The Tab key has no pointer position, so the tooltip appears at the position of the stage.
   * Without a peer there is nothing to show. The result is false in either case.
   */
  override ProcessKeyboardEvent(event: ToolkitKeyboardEvent): boolean {
    const peer = this.getComponent()?.__getLogicalObj();
    if (this.getKeyboardHandler() && peer && event.keyCode === ToolkitKeyboardEvent.TAB) {
      const { x, y } = this.getCtx().getStageAbsolutePosition();
      this.ProcessObjectTooltip(event, x, y, peer);
    }
    return false;
  }

  /**
   * Also removes a tooltip that was opened with the Tab key, as no pointer has to leave the chart
   * in that case.
   */
  protected override OnBlur(event: BaseEvent): void {
    super.OnBlur(event);
    this.hideTooltip();
  }
}

/** Data of one item for an application's UI tests. */
export interface SparkChartItemRecord {
  readonly date: unknown;
  readonly value: number | null | undefined;
  readonly low: number | null | undefined;
  readonly high: number | null | undefined;
  readonly color: string;
}

export class SparkChartAutomation extends Automation<SparkChart> {
  /**
   * Returns undefined for a gap in the data as well as for an index outside of it. An item that is
   * just the number 7 is returned with the value 7 and without date, low and high.
   */
  getDataItem(index: number): SparkChartItemRecord | undefined {
    const chart = this.component.__getChart();
    const item = this.component.Options.items?.[index] ?? undefined;
    if (item === undefined) return undefined;
    const { date, value, low, high }: SparkItem = typeof item === 'number' ? { value: item } : item;
    // The inner chart has a single series, so its index is 0. The item's index is the same in both
    // charts, because gaps keep their place when the options are translated.
    return { date, value, low, high, color: getColor(chart, 0, index) };
  }
}

/** A chart as small as a word, for use within text. It has no axes and isn't interactive. */
export class SparkChart extends BaseComponent<SparkChartOptions> {
  protected override readonly Defaults: SparkChartDefaults;
  readonly #chart: Chart;
  /** Invisible area over the whole chart that shows the tooltip. */
  readonly #tooltipMask: Rect;
  /**
   * Undefined if the options have neither a tooltip renderer nor a description.
   */
  #peer: Peer | undefined;
  /** The inner chart can become ready during the render, or later, at the end of an animation. */
  #isChartReady = false;
  /**
   * While this is true, a ready event is only remembered, and the end of the render reports
   * completion.
   */
  #isRendering = false;

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new SparkChartDefaults(context);
    context.getStage().setCursor('');
    const manager = new SparkChartEventManager(context, (event) => this.dispatchEvent(event), this);
    manager.setKeyboardHandler(new KeyboardHandler(manager));
    manager.addListeners(this);
    this.EventManager = manager;
    // Events of the inner chart end in this handler and aren't passed on to the callback of the
    // application.
    this.#chart = new Chart(context, (event) => this.#handleChartEvent(event));
    this.#tooltipMask = new Rect(context);
    this.#tooltipMask.setInvisibleFill();
    this.addChild(this.#chart);
    // Has to be added after the chart in order to lie above it.
    this.addChild(this.#tooltipMask);
  }

  /**
   * The inner chart needs an ID that differs from the outer one: "a" becomes "achart".
   */
  override setId(id: string): void {
    super.setId(id);
    this.#chart.setId(`${id}chart`);
  }

  override SetOptions(options?: SparkChartOptions): void {
    super.SetOptions(options);
    // Tests shouldn't have to wait for animations. This overrides even animations that the given
    // options ask for.
    if (options && Agent.isEnvironmentTest()) {
      Object.assign(this.Options, { animationOnDisplay: 'none', animationOnDataChange: 'none' });
    }
  }

  /**
   * The new size counts only if both numbers are finite. Otherwise the component keeps its size,
   * even if one of them is valid.
   */
  override render(options?: SparkChartOptions, width?: number, height?: number): void {
    this.SetOptions(options);
    if (Number.isFinite(width) && Number.isFinite(height)) [this.Width, this.Height] = [width ?? 0, height ?? 0];
    // Both flags must be set before the inner chart renders, since its ready event can arrive
    // during that call. A flag left over from the last render would report completion too early.
    this.#isChartReady = false;
    this.#isRendering = true;
    const inset = getInset(this.Options);
    this.#chart.setTranslate(inset, inset);
    // With a width of 100 and an inset of 3, the chart gets 94 pixels. A component smaller than
    // both insets gives 0 instead of a negative length.
    const [innerWidth, innerHeight] = [this.Width, this.Height].map((length) => Math.max(0, length - 2 * inset));
    this.#chart.render(toChartOptions(this.Options), innerWidth, innerHeight);
    // Covers the inset too, so the tooltip also appears at the very edge.
    this.#tooltipMask.setWidth(this.Width).setHeight(this.Height);
    this.#peer = this.#createPeer();
    this.EventManager?.associate(this.#tooltipMask, this.#peer, true);
    if (this.Options._selectingCursor) this.setCursor(SelectionEffectUtils.getSelectingCursor());
    this.UpdateAriaAttributes();
    this.#isRendering = false;
    // If the inner chart isn't ready yet, its event handler completes the render later.
    if (this.#isChartReady) this.RenderComplete();
  }

  __getChart(): Chart {
    return this.#chart;
  }

  __getLogicalObj(): Peer | undefined {
    return this.#peer;
  }

  override getAutomation(): SparkChartAutomation {
    return new SparkChartAutomation(this);
  }

  /**
   * At the root, role and label belong to the context. Within another component they belong to
   * this one, so that it doesn't overwrite the description of the whole drawing.
   */
  protected override UpdateAriaAttributes(): void {
    const { shortDesc, translations } = this.Options;
    const name = AriaUtils.processAriaLabel(this.GetComponentDescription());
    const label = Displayable.generateAriaLabel(name, shortDesc ? [shortDesc] : []);
    if (this.IsParentRoot()) {
      this.getCtx().setAriaRole('img');
      const { labelAndValue, labelDataVisualization } = translations ?? {};
      this.getCtx().setAriaLabel(ResourceUtils.format(labelAndValue, [labelDataVisualization, label]));
    } else {
      this.setAriaRole('img');
      this.setAriaProperty('label', label);
    }
  }

  #handleChartEvent(event: ComponentEvent): void {
    if (event.type !== 'ready') return;
    this.#isChartReady = true;
    if (!this.#isRendering) this.RenderComplete();
  }

  /**
   * A renderer takes precedence over the description. It is wrapped in a function, so its content
   * isn't created during the render but when the peer calls it.
   */
  #createPeer(): Peer | undefined {
    const { tooltip, shortDesc, color, _widgetConstructor: component } = this.Options;
    const renderer = tooltip?.renderer;
    if (renderer) {
      const manager = this.getCtx().getTooltipManager();
      return new SimpleObjPeer(undefined, () => manager.getCustomTooltip(renderer, { component, color }), color);
    }
    return shortDesc ? new SimpleObjPeer(undefined, shortDesc, color) : undefined;
  }
}
