import { CHILD_BINDING_PROVIDER, type ProviderMarked } from '../elements/bindingProviderType.ts';
import { BaseCustomElementBridge } from '../elements/bridge.ts';
import { KestrixElementError } from '../elements/elementError.ts';
import { Context } from '../kernel/busy/context.ts';
import { contextAttribute } from '../kernel/busy/scopeName.ts';
import { LatestRequest } from '../kernel/latestRequest.ts';
import type { ModuleConfig } from './config.ts';
import type { ModuleProperties } from './properties.ts';
import { Screen } from './screen.ts';
import { emitConnected, emitDisconnected, removeScreen, ScreenSwap } from './swap.ts';

const emptyConfig: ModuleConfig = { view: [] };

/** Shows one screen at a time. If several are requested, the last one wins. */
export class ModuleBridge extends BaseCustomElementBridge {
  readonly #values: Partial<ModuleProperties> = {};
  #screen: Screen | undefined;
  #swap: ScreenSwap | undefined;
  readonly #latestLoad = new LatestRequest();
  #isLoading = false;
  #endBusyState: (() => void) | undefined;

  override CallMethod(name: string): never {
    throw new KestrixElementError(this.element, `There is no method ${name}.`);
  }

  protected override ReadProperty(name: string): unknown {
    return Reflect.get(this.#values, name);
  }

  protected override WriteProperty(name: string, value: unknown): void {
    Reflect.set(this.#values, name, value);
  }

  protected override beforePropertyChangedEvent(name: string): void {
    if (name === 'config' && this.State.isPostCreateCallbackOrComplete()) void this.#load();
  }

  protected override CreateComponent(): void {
    const element: HTMLElement & ProviderMarked = this.element;
    element[CHILD_BINDING_PROVIDER] = 'databinding';
    // Separates the busy states of a screen from those of the page around it.
    element.setAttribute(contextAttribute, '');
    element.replaceChildren();
    this.State.setBindingsDisposedCallback(() => this.#close());
    void this.#load();
  }

  protected override HandleDetached(): void {
    this.#swap?.finish();
    if (this.#screen) emitDisconnected(this.element, this.#screen);
    this.#stopWaiting();
  }

  protected override HandleReattached(): void {
    if (this.#screen) emitConnected(this.element, this.#screen);
    if (this.#isLoading) void this.#load();
  }

  get #busyContext() {
    return Context.getContext(this.element).getBusyContext();
  }

  async #load(): Promise<void> {
    const isLatest = this.#latestLoad.start();
    this.#isLoading = true;
    // `HandleReattached` starts loading when the element is back in the page.
    if (!this.element.isConnected) return;
    this.#endBusyState ??= this.#addBusyState();
    try {
      const config = await this.#values.config;
      if (isLatest() && (config || this.#screen)) await this.#show(config ?? emptyConfig);
    } catch (error) {
      if (isLatest()) throw error;
    } finally {
      if (isLatest()) {
        this.#isLoading = false;
        this.#endBusyState?.();
        this.#endBusyState = undefined;
      }
    }
  }

  #addBusyState(): () => void {
    return this.#busyContext.addBusyState({ description: 'kx-module is waiting on config Promise resolution' });
  }

  async #show(config: ModuleConfig): Promise<void> {
    // From here on, reattaching the element shows this screen again instead of loading the config.
    this.#isLoading = false;
    const screen = Screen.of(config, this.element.id);
    this.#swap?.finish();
    const previousScreen = this.#screen;
    if (screen === previousScreen) return;
    // Nothing has to wait for unfinished work of the previous screen.
    this.#busyContext.clear();
    this.#endBusyState = this.#addBusyState();
    this.#screen = screen;
    this.#swap = new ScreenSwap(this.element, screen, previousScreen);
    await this.#swap.run(this.#values.animation ?? undefined);
  }

  /** Ignores a config that is still loading, and ends the busy states: nothing has to wait for a removed module. */
  #stopWaiting(): void {
    this.#latestLoad.invalidate();
    if (this.#endBusyState) this.#busyContext.clear();
    this.#endBusyState = undefined;
  }

  /** Called when the bindings of the module are disposed. Ends the screen with them. */
  #close(): void {
    this.#swap?.finish();
    if (this.#screen) removeScreen(this.element, this.#screen);
    this.#screen = undefined;
    this.#isLoading = false;
    this.#stopWaiting();
  }
}
