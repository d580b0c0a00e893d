import type { PlainRecord } from '../../kernel/plainRecord.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { EventCallback } from '../component/contract.ts';
import type { Context } from '../scene/context.ts';
import type { NoClonePaths } from '../util/jsonUtils.ts';
import type { ChildStyleClasses, DataConfigs, PlxComponent, RendererOption } from './contract.ts';

/**
 * Hooks that describe a type of visualization. Overrides that return a list or a record must include the values of the
 * base class.
 */
export abstract class WidgetHooks<
  Options extends BaseOptions,
  Component extends PlxComponent,
> extends BaseComponent<Options> {
  /** Both are defined while the element is in the page. */
  protected _context: Context | undefined;
  protected _component: Component | undefined;

  /** Called each time the element is added to the page. The component reports user actions to the callback. */
  protected abstract _CreatePlxComponent(context: Context, callback: EventCallback): Component;

  /** CSS classes of the element itself. Every visualization has `kx-plxbase`. */
  protected _GetComponentStyleClasses(): readonly string[] {
    return ['kx-plxbase'];
  }

  /** Whether style sheets always set the element's size, so that its content doesn't have to. */
  protected _IsSizedByStyle(): boolean {
    return false;
  }

  /** Options that get their values from style sheets if the application doesn't set them. */
  protected _GetChildStyleClasses(): ChildStyleClasses {
    return {};
  }

  /** Options that are callbacks. Changing them doesn't redraw anything. */
  protected _GetEventTypes(): readonly string[] {
    return ['optionChange', 'destroy'];
  }

  /** Options that `_UpdateNoRenderOptions` applies to the existing drawing. */
  protected _GetOptimizedOptions(): readonly string[] {
    return [
      'highlightedCategories',
      'selection',
      'dataCursorPosition',
      'scrollPosition',
      'trackResize',
      'contextMenu',
      'rootAttributes',
    ];
  }

  /** Options that are passed to the component without being copied, such as converters. */
  protected _GetComponentNoClonePaths(): NoClonePaths {
    return {};
  }

  /**
   * Options that may contain a function, a promise or a data provider instead of their value. "root" contains their
   * paths. Each other key is an option with a list of records, and contains the paths in each record.
   * Example: `{ root: ['items'], series: ['items'] }`
   */
  protected _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return {};
  }

  /** How to turn rows into items, for each option that may contain a data provider. */
  protected _GetSimpleDataProviderConfigs(): DataConfigs {
    return {};
  }

  /**
   * Options that may contain plain records, with the element that describes such a record in a template. For lists
   * inside these records, the key is a path: `{ series: 'kx-chart-series', 'series/items': 'kx-chart-item' }`
   */
  protected _GetRecordLists(): Readonly<Record<string, string>> {
    return {};
  }

  protected _GetComponentRendererOptions(): readonly RendererOption[] {
    return [];
  }

  /** Returns the argument for functions that provide data. `source` contains the function. */
  protected _GetDataContext(_source: Readonly<PlainRecord>): PlainRecord {
    return this._FixRendererContext({ component: this.store.read('_widgetConstructor') });
  }

  /** Derives options of the component from those of the application. Called after each write. */
  protected _ProcessOptions(): void {}

  /** Called before `_ProcessOptions`, with the changed options. */
  protected _OptionChangeHandler(_changed: Readonly<PlainRecord>): void {}

  /** Adds resources, such as the CSS classes of icons, to the option `_resources`. */
  protected _LoadResources(): void {}

  /** Whether the component determines its own size instead of getting one. */
  protected _IsFlowingLayoutSupported(): boolean {
    return false;
  }

  /** Whether users can drag something in the drawing. */
  protected _IsDraggable(): boolean {
    return false;
  }

  /** Whether items without a template are copies of their rows, instead of objects that inherit from them. */
  protected _UseObjectAssignForShapedData(): boolean {
    return false;
  }

  /** Whether templates write to the properties that they read. */
  protected get _NeedsTrackableProperties(): boolean {
    return false;
  }
}
