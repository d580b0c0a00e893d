import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import { getWidget } from '../../widget/elementWidgets.ts';
import type { BaseOptions } from '../../widget/optionOwner.ts';
import type { PlxComponent } from './contract.ts';
import { DeferredOptions } from './deferredOptions.ts';
import { readPath, writePath } from './optionPaths.ts';

type Renderer = (context: PlainRecord) => unknown;

/** Renderers that show a template add its name and its cleanup function to the context. */
interface TemplateCleanup {
  readonly _templateName?: unknown;
  readonly _templateCleanup?: () => void;
}

const TOOLTIP = 'tooltipTemplate';

const isRenderer = (value: unknown): value is Renderer => typeof value === 'function';

/** Catches errors of a renderer, so that one failing item doesn't prevent the others from being drawn. */
const catchErrors =
  (render: Renderer): Renderer =>
  (context) => {
    try {
      return render(context);
    } catch (error) {
      Logger.error('Failed to run a custom renderer of a visualization:', error);
      return null;
    }
  };

/** Lets applications draw parts of a visualization with functions, or with templates in the slots of its element. */
export abstract class CustomRenderers<
  Options extends BaseOptions,
  Component extends PlxComponent,
> extends DeferredOptions<Options, Component> {
  /** Cleanup functions of the visible templates, by template name. */
  readonly #templateCleanups = new Map<unknown, (() => void)[]>();

  protected override _FixCustomRenderers(options: PlainRecord): void {
    for (const { path, slot } of this._GetComponentRendererOptions()) {
      if (!this.host) {
        const renderer = readPath(options, path);
        if (isRenderer(renderer)) writePath(options, path, catchErrors(renderer));
        continue;
      }
      const template = slot === undefined ? undefined : this._TemplateHandler.getTemplate(slot);
      if (slot !== undefined && template) this._ProcessInlineTemplateRenderer(options, path, template, slot);
      else if (readPath(options, path)) {
        writePath(options, path, this._WrapCustomElementRenderer(readPath(options, path)));
      }
    }
  }

  /**
   * Wraps a renderer that returns `{ insert }`, so that it returns only the content to insert. If the result is null,
   * the component draws the item itself.
   */
  protected override _WrapCustomElementRenderer(renderer: unknown): unknown {
    if (!isRenderer(renderer)) return null;
    const render = catchErrors(renderer);
    return (context: PlainRecord & TemplateCleanup) => {
      context._plxcontext = this._context;
      const result = render(context);
      this._AddTemplate(context);
      if (context._templateName === TOOLTIP) this.#cleanUpWithTooltip(context);
      if (!isPlainRecord(result) || result.preventDefault === true) return null;
      const { insert = null } = result;
      return insert instanceof Element && insert.classList.contains('kx-plxbase')
        ? (this._GetPlxComponent(insert) ?? null)
        : insert;
    };
  }

  protected _ProcessInlineTemplateRenderer(options: PlainRecord, path: string, template: Element, slot: string): void {
    const load = async () => {
      const engine = await this._TemplateHandler.getTemplateEngine();
      const render: Renderer = (context) => this._TemplateRenderer(context, engine, template, slot);
      return this._WrapCustomElementRenderer(this._WrapInlineTemplateRenderer(render, slot, path));
    };
    this._DeferValue(load(), options, path, { otherwise: null });
  }

  /** Override this if templates need more context than the toolkit provides. Return null to draw without a renderer. */
  protected _WrapInlineTemplateRenderer(renderer: Renderer, _slot: string, _path: string): Renderer | null {
    return renderer;
  }

  /** Renders a template in a hidden element, and returns the result for the component. */
  protected _TemplateRenderer(
    context: PlainRecord,
    engine: BindingTemplateEngine,
    template: Element,
    slot: string,
  ): PlainRecord {
    const holder = this.#createHiddenHolder();
    const alias = this.readOption('as');
    const nodes = engine.execute(
      this._getRootElement(),
      template,
      context,
      typeof alias === 'string' ? alias : null,
      holder,
    );
    const cleanUp = () => {
      for (const node of nodes) engine.clean(node);
      holder.remove();
    };
    // Not enumerable, because the component copies the context.
    Object.defineProperties(context, {
      _templateName: { value: slot, configurable: true },
      _templateCleanup: { value: cleanUp, configurable: true },
    });
    const insert = holder.firstElementChild;
    return insert ? { insert } : { preventDefault: true };
  }

  /** Returns a renderer for single items, for components that draw the result inside their own drawing. */
  protected _GetTemplateDataRenderer(templateRenderer: Renderer, templateName: string): (item: PlainRecord) => unknown {
    return ({ data }) => {
      const holder = this.#createHiddenHolder();
      templateRenderer({ parentElement: holder, data });
      const child = holder.firstElementChild;
      if (!child) {
        holder.remove();
        return null;
      }
      this._AddTemplate({ _templateName: templateName, _templateCleanup: () => holder.remove() });
      if (!(child instanceof SVGElement)) return this._GetPlxComponent(child) ?? null;
      child.remove();
      holder.remove();
      return child;
    };
  }

  /** Releases everything that belongs to the drawing. */
  protected abstract _EndDrawing(): void;

  /**
   * Returns the component of a visualization that is nested in this one. The nested drawing is destroyed when the
   * template `templateName` is cleaned up.
   */
  protected _GetPlxComponent(element: Element, templateName?: unknown): PlxComponent | undefined {
    const widget = getWidget(element, CustomRenderers);
    if (!widget) return undefined;
    this._AddTemplate({ _templateName: templateName ?? widget, _templateCleanup: () => widget._EndDrawing() });
    return widget._component;
  }

  protected _AddTemplate({ _templateName: name, _templateCleanup: cleanUp }: TemplateCleanup): void {
    if (name === undefined || !cleanUp) return;
    this.#templateCleanups.set(name, [...(this.#templateCleanups.get(name) ?? []), cleanUp]);
  }

  protected _CleanTemplate(name: unknown): void {
    const cleanups = this.#templateCleanups.get(name) ?? [];
    this.#templateCleanups.delete(name);
    for (const cleanUp of cleanups) cleanUp();
  }

  /** Called before each drawing, because the component calls its renderers again. */
  protected _CleanAllTemplates(_sizeOnly = false): void {
    for (const name of [...this.#templateCleanups.keys()]) this._CleanTemplate(name);
  }

  #cleanUpWithTooltip(context: PlainRecord): void {
    Object.defineProperty(context, '_tooltipTemplateCleanup', {
      value: () => this._CleanTemplate(TOOLTIP),
      configurable: true,
    });
  }

  #createHiddenHolder(): HTMLElement {
    const holder = Object.assign(document.createElement('div'), { _plxcontext: this._context });
    holder.style.display = 'none';
    this.element.append(holder);
    return holder;
  }
}
