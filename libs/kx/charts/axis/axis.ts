import { equals } from '../../kernel/keyUtils.ts';
import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { ComponentEvent, EventCallback, Peer } from '../../plx/component/contract.ts';
import type { Dimension } from '../../plx/geom/dimension.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Agent } from '../../plx/util/agent.ts';
import { AxisAutomation } from './axisAutomation.ts';
import { AxisDefaults } from './axisDefaults.ts';
import { AxisEventManager } from './axisEventManager.ts';
import type { AxisInfo } from './axisInfo.ts';
import { AxisKeyboardHandler } from './axisKeyboardHandler.ts';
import type { AxisObjPeer } from './axisObjPeer.ts';
import type { AxisOptions } from './axisOptions.ts';
import { getPreferredSize, renderAxis } from './axisRenderer.ts';
import { toStyle } from './tickLabels.ts';

/** The title and the labels of an axis. Its line and gridlines belong to the plot area. */
export class Axis extends BaseComponent<AxisOptions> {
  protected override readonly Defaults: AxisDefaults;
  declare protected EventManager: AxisEventManager | undefined;
  #info: AxisInfo | undefined;
  #bounds = new Rectangle();
  #peers: AxisObjPeer[] = [];

  constructor(context: Context, callback?: EventCallback) {
    super(context, callback);
    this.Defaults = new AxisDefaults(context);
    this.EventManager = new AxisEventManager(this, (event, source) => this.processEvent(event, source));
    this.EventManager.setKeyboardHandler(new AxisKeyboardHandler(this.EventManager, this));
    this.EventManager.addListeners(this);
  }

  static getDefaults(): AxisOptions {
    return new AxisDefaults().getDefaults();
  }

  /** Skips the defaults if the axis isn't rendered, but converts its styles, because it may still be measured. */
  override SetOptions(options?: AxisOptions): void {
    if (options?.rendered === 'off') {
      const titleStyle = toStyle(options.titleStyle);
      const style = toStyle(options.tickLabel?.style);
      this.Options = {
        ...options,
        ...(titleStyle ? { titleStyle } : {}),
        ...(style ? { tickLabel: { ...options.tickLabel, style } } : {}),
      };
      this.getOptionsCache().clearCache();
    } else super.SetOptions(options);
    this.Options.isRTL = Agent.isRightToLeft(this.getCtx());
  }

  getPreferredSize(
    options: AxisOptions | undefined,
    width: number,
    height: number,
    measuresWhenOff = false,
  ): Dimension {
    this.SetOptions(options);
    return getPreferredSize(this, width, height, measuresWhenOff);
  }

  /** Doesn't report that it's ready. The chart around it does that once for all its parts. */
  override render(options?: AxisOptions, width = this.Width, height = this.Height, x = 0, y = 0): void {
    this.getCache().clearCache();
    this.SetOptions(options);
    this.#peers = [];
    [this.Width, this.Height] = [width, height];
    for (let child = this.getChildAt(0); child; child = this.getChildAt(0)) {
      child.removeFromParent();
      child.destroy();
    }
    this.#bounds = new Rectangle(x, y, width, height);
    renderAxis(this, this.#bounds.clone());
  }

  override getEventManager(): AxisEventManager | undefined {
    return this.EventManager;
  }

  override getAutomation(): AxisAutomation {
    return new AxisAutomation(this);
  }

  getInfo(): AxisInfo | undefined {
    return this.#info;
  }

  __setInfo(info: AxisInfo): void {
    this.#info = info;
  }

  /** Returns the number of major and minor intervals, so that another axis can have the same gridlines. */
  getTickCounts(): Pick<AxisOptions, '_majorTickCount' | '_minorTickCount'> {
    return this.#info?.getTickCounts() ?? {};
  }

  /** Returns the bounds in which the axis was rendered, in its own coordinates. */
  __getBounds(): Rectangle {
    return this.#bounds;
  }

  __registerObject(peer: AxisObjPeer): void {
    this.#peers.push(peer);
  }

  /** Returns the title and all labels. */
  __getPeers(): readonly AxisObjPeer[] {
    return this.#peers;
  }

  /** Returns the labels that the keyboard can reach: those with a tooltip or a group to drill into. */
  __getKeyboardObjects(): readonly AxisObjPeer[] {
    return this.#peers.filter((peer) => peer.getDatatip() !== undefined || peer.isDrillable());
  }

  isNavigable(): boolean {
    return this.__getKeyboardObjects().length > 0;
  }

  setKeyboardFocus(peer: Peer | undefined, isShown: boolean): void {
    const manager = this.EventManager;
    if (!manager) return;
    const id = peer?.getId?.();
    const peers = this.__getKeyboardObjects();
    const samePeer = id === undefined ? undefined : peers.find((candidate) => equals(candidate.getId(), id));
    const next = samePeer ?? manager.getKeyboardHandler()?.getDefaultNavigable(peers);
    manager.setFocus(next);
    if (!next) return;
    if (isShown) next.showKeyboardFocusEffect();
    const label = next.getDisplayable();
    label.setAriaProperty('label', next.getAriaLabel());
    this.getCtx().setActiveElement(label);
  }

  /** Dispatches only events of this axis. */
  processEvent(event: ComponentEvent, source?: Displayable): void {
    if (source === this) this.dispatchEvent(event);
  }
}
