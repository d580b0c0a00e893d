import { type AgentInfo, AgentUtils } from '../../kernel/agent.ts';
import { Point } from '../geom/point.ts';

export type AgentDescription = Pick<AgentInfo, 'os' | 'browser' | 'browserVersion' | 'engine'>;

const touchSystems: ReadonlySet<string> = new Set(['ios', 'android', 'windowsphone']);

/**
 * Platform on which drawings run. Tests and the workbench can override its values, and remove an override with
 * undefined.
 */
class PlatformAgent {
  #override: AgentDescription | undefined;
  #detected: { readonly userAgent: string; readonly info: AgentDescription } | undefined;
  #isTouchDevice: boolean | undefined;
  #isHighContrast = false;
  #isTest = false;

  setAgentInfo(description: AgentDescription | undefined): void {
    this.#override = description;
  }

  /** Called for each new drawing, because a browser's developer tools can switch a page to a phone. */
  detectAgain(): AgentDescription {
    const { userAgent } = navigator;
    if (this.#detected?.userAgent !== userAgent) this.#detected = { userAgent, info: AgentUtils.getAgentInfo() };
    return this.#detected.info;
  }

  get os(): AgentInfo['os'] {
    return this.#info().os;
  }

  /**
   * Browser family that renders the same way: all browsers on an iPhone count as Safari, and a new Edge counts as
   * Chrome.
   */
  get browser(): Exclude<AgentInfo['browser'], 'edge-chromium'> {
    const { os, browser } = this.#info();
    if (os === 'ios') return 'safari';
    return browser === 'edge-chromium' ? 'chrome' : browser;
  }

  get engine(): AgentInfo['engine'] {
    const { os, engine } = this.#info();
    return os === 'ios' ? 'webkit' : engine;
  }

  get version(): number {
    return this.#info().browserVersion;
  }

  isTouchDevice(): boolean {
    return this.#isTouchDevice ?? touchSystems.has(this.os);
  }

  /**
   * Only affects components that are created later, because each component decides once whether it handles touches or a
   * mouse.
   */
  setTouchDevice(isTouchDevice: boolean | undefined): void {
    this.#isTouchDevice = isTouchDevice;
  }

  isHighContrast(): boolean {
    return this.#isHighContrast;
  }

  setHighContrast(isHighContrast: boolean): void {
    this.#isHighContrast = isHighContrast;
  }

  /** Whether drawings are created for comparison: without animation, and with the same IDs each time. */
  isEnvironmentTest(): boolean {
    return this.#isTest;
  }

  setEnvironmentTest(isTest: boolean): void {
    this.#isTest = isTest;
  }

  /**
   * Whether items get their labels only when they get the keyboard focus. On touch devices, screen readers can jump to
   * any item, so all items have their labels from the start.
   */
  deferAriaCreation(): boolean {
    return !this.isTouchDevice() && !this.isEnvironmentTest();
  }

  isRightToLeft(context: { getReadingDirection(): string | undefined }): boolean {
    return context.getReadingDirection() === 'rtl';
  }

  getDevicePixelRatio(): number {
    return window.devicePixelRatio;
  }

  /** Returns the position of an element on its page, in the same coordinates as pointer events. */
  getElementPosition(element: Element): Point {
    const { left, top } = element.getBoundingClientRect();
    return new Point(left + window.scrollX, top + window.scrollY);
  }

  /** Returns the color of focus rings. It's the same inside and outside of drawings. */
  getFocusColor(): string {
    return 'var(--focus, currentColor)';
  }

  /** Called several times for each item of a chart, so the browser's name is cached. */
  #info(): AgentDescription {
    return this.#override ?? this.#detected?.info ?? this.detectAgain();
  }
}

export const Agent = new PlatformAgent();
