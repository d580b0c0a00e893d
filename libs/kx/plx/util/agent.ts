import { type AgentInfo, AgentUtils } from '../../kernel/agent.ts';
import { Point } from '../geom/point.ts';

export type AgentDescription = Pick<AgentInfo, 'os' | 'browser' | 'browserVersion' | 'engine'>;

const touchSystems: ReadonlySet<string> = new Set(['ios', 'android', 'windowsphone']);

/** What the drawings run on. Tests and the workbench can tell it otherwise than it is, and take that back with undefined. */
class PlatformAgent {
  #description: AgentDescription | undefined;
  #own: { readonly userAgent: string; readonly info: AgentDescription } | undefined;
  #isTouchDevice: boolean | undefined;
  #isHighContrast = false;
  #isTest = false;

  setAgentInfo(description: AgentDescription | undefined): void {
    this.#description = description;
  }

  /** For each new drawing: a browser's developer tools can turn a page into that of a phone. */
  readAgain(): AgentDescription {
    const { userAgent } = navigator;
    if (this.#own?.userAgent !== userAgent) this.#own = { userAgent, info: AgentUtils.getAgentInfo() };
    return this.#own.info;
  }

  get os(): AgentInfo['os'] {
    return this.#info().os;
  }

  /** The family that the browser draws like: every browser of an iPhone is Safari, and a new Edge is Chrome. */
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

  /** Concerns components that are made after it: each decides once whether it works by touch or by mouse. */
  setTouchDevice(isTouchDevice: boolean | undefined): void {
    this.#isTouchDevice = isTouchDevice;
  }

  isHighContrast(): boolean {
    return this.#isHighContrast;
  }

  setHighContrast(isHighContrast: boolean): void {
    this.#isHighContrast = isHighContrast;
  }

  /** Whether drawings are made for comparison: without animation, and with the same ids each time. */
  isEnvironmentTest(): boolean {
    return this.#isTest;
  }

  setEnvironmentTest(isTest: boolean): void {
    this.#isTest = isTest;
  }

  /**
   * Whether items get their labels only when the keyboard reaches them. By touch a screen reader goes where it likes, so there
   * they have them from the start.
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

  /** The place of an element on its page, as pointer events count it. */
  getElementPosition(element: Element): Point {
    const { left, top } = element.getBoundingClientRect();
    return new Point(left + window.scrollX, top + window.scrollY);
  }

  /** That of the ring around whatever else has the keyboard, on the ground where the drawing stands. */
  getFocusColor(): string {
    return 'var(--focus, currentColor)';
  }

  /** Asked several times for every item of a chart, where even the name of the browser takes too long to read. */
  #info(): AgentDescription {
    return this.#description ?? this.#own?.info ?? this.readAgain();
  }
}

export const Agent = new PlatformAgent();
