import type { PlainRecord } from '../../kernel/plainRecord.ts';
import { BaseComponent } from '../../widget/baseComponent.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { EventCallback } from '../component/contract.ts';
import type { Context } from '../scene/context.ts';
import type { NoClonePaths } from '../util/jsonUtils.ts';
import type { ChildStyleClasses, DataConfigs, PlxComponent, RendererOption } from './contract.ts';

/** What a kind of visualisation says of itself. Who extends a list or a record adds to that of the base class. */
export abstract class WidgetHooks<
  Options extends BaseOptions,
  Component extends PlxComponent,
> extends BaseComponent<Options> {
  /** Both are there as long as the element is in the page. */
  protected _context: Context | undefined;
  protected _component: Component | undefined;

  /** Called each time the element comes into the page. The component tells the callback what the user does. */
  protected abstract _CreatePlxComponent(context: Context, callback: EventCallback): Component;

  /** Of the element itself. Every visualisation has the first one. */
  protected _GetComponentStyleClasses(): readonly string[] {
    return ['kx-plxbase'];
  }

  /** Whether style sheets always give the element its size, so that nothing in it has to. */
  protected _IsSizedByStyle(): boolean {
    return false;
  }

  /** Options that follow the style sheets of the app, where the page does not set them. */
  protected _GetChildStyleClasses(): ChildStyleClasses {
    return {};
  }

  /** Options that are callbacks: nothing has to be drawn when they change. */
  protected _GetEventTypes(): readonly string[] {
    return ['optionChange', 'destroy'];
  }

  /** Options that `_UpdateNoRenderOptions` applies to what is drawn already. */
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

  /** Options that the component gets as they are, such as converters. */
  protected _GetComponentNoClonePaths(): NoClonePaths {
    return {};
  }

  /**
   * Options that may hold a function, a promise or a data provider in place of their value: under "root" by their paths, under
   * the name of a list those inside each of its records. `{ root: ['items'], series: ['items'] }`
   */
  protected _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return {};
  }

  /** By the name of an option that may hold a data provider. */
  protected _GetSimpleDataProviderConfigs(): DataConfigs {
    return {};
  }

  /**
   * By the name of an option that can list records as they are: the element by which a template would describe one of them. Records in
   * each of those follow behind a slash. `{ series: 'kx-chart-series', 'series/items': 'kx-chart-item' }`
   */
  protected _GetRecordLists(): Readonly<Record<string, string>> {
    return {};
  }

  protected _GetComponentRendererOptions(): readonly RendererOption[] {
    return [];
  }

  /** What a function that stands for data is called with. `source` holds that function. */
  protected _GetDataContext(_source: Readonly<PlainRecord>): PlainRecord {
    return this._FixRendererContext({ component: this.store.read('_widgetConstructor') });
  }

  /** Derives options of the component from those of the page, after each write. */
  protected _ProcessOptions(): void {}

  /** Called first with what has changed. */
  protected _OptionChangeHandler(_changed: Readonly<PlainRecord>): void {}

  /** Puts the classes of icons and the like into the option `_resources`. */
  protected _LoadResources(): void {}

  /** Whether the component finds its own size, and so gets none. */
  protected _IsFlowingLayoutSupported(): boolean {
    return false;
  }

  /** Whether something in the drawing can be dragged. */
  protected _IsDraggable(): boolean {
    return false;
  }

  /** Whether items without template are copies of their rows, and not objects that inherit from them. */
  protected _UseObjectAssignForShapedData(): boolean {
    return false;
  }

  /** Whether templates write into the properties that they read. */
  protected get _NeedsTrackableProperties(): boolean {
    return false;
  }
}
