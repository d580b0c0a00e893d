import type { PlainRecord } from '../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import type { Id } from '../../plx/component/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';

/** Contexts of the current templates, by type and id of the item. Changing a context updates its template. */
export class ItemTemplates {
  readonly #contexts = new KeyMap<readonly [type: unknown, id: Id], PlainRecord>();

  /** Creates and stores the context of a new template. */
  create(context: Readonly<PlainRecord>, engine: BindingTemplateEngine): PlainRecord {
    const templateContext: PlainRecord = {};
    for (const [name, value] of Object.entries(context)) engine.defineTrackableProperty(templateContext, name, value);
    this.#contexts.set([context.type, context.id], templateContext);
    return templateContext;
  }

  /** Updates the template of an item with its new state. */
  merge(context: Readonly<PlainRecord>): void {
    const templateContext = this.#contexts.get([context.type, context.id]);
    if (templateContext)
      for (const [name, value] of Object.entries(context)) if (name in templateContext) templateContext[name] = value;
  }

  get(type: unknown, id: Id): PlainRecord | undefined {
    return this.#contexts.get([type, id]);
  }

  take(type: unknown, id: Id): PlainRecord | undefined {
    const templateContext = this.#contexts.get([type, id]);
    this.#contexts.delete([type, id]);
    return templateContext;
  }

  clear(): void {
    this.#contexts.clear();
  }
}

/** Reads a list such as "[0.5, 1]". Throws if the text is anything else. */
export function readThresholds(text: string): readonly number[] {
  const value: unknown = JSON.parse(text);
  if (Array.isArray(value) && value.every((item) => typeof item === 'number')) return value;
  throw new TypeError(`${text} isn't a list of numbers`);
}

/** Whether one of the thresholds lies between two zoom levels. */
export function isThresholdBetween(thresholds: readonly number[], zoom: number, oldZoom: number): boolean {
  const levelOf = (value: number) => thresholds.filter((threshold) => threshold <= value).length;
  return levelOf(zoom) !== levelOf(oldZoom);
}
