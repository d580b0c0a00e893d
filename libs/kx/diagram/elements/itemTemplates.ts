import type { PlainRecord } from '../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../kernel/templateEngine.ts';
import type { Id } from '../../plx/component/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';

/** What the templates on show are bound to, by what they show. Written into, it changes them in place. */
export class ItemTemplates {
  readonly #contexts = new KeyMap<readonly [type: unknown, id: Id], PlainRecord>();

  /** A context for a new template, which follows it. */
  create(context: Readonly<PlainRecord>, engine: BindingTemplateEngine): PlainRecord {
    const kept: PlainRecord = {};
    for (const [name, value] of Object.entries(context)) engine.defineTrackableProperty(kept, name, value);
    this.#contexts.set([context.type, context.id], kept);
    return kept;
  }

  /** Shows another state of an item. */
  merge(context: Readonly<PlainRecord>): void {
    const kept = this.#contexts.get([context.type, context.id]);
    if (kept) for (const [name, value] of Object.entries(context)) if (name in kept) kept[name] = value;
  }

  get(type: unknown, id: Id): PlainRecord | undefined {
    return this.#contexts.get([type, id]);
  }

  take(type: unknown, id: Id): PlainRecord | undefined {
    const kept = this.#contexts.get([type, id]);
    this.#contexts.delete([type, id]);
    return kept;
  }

  clear(): void {
    this.#contexts.clear();
  }
}

/** Reads "[0.5, 1]". Throws what is wrong with any other text. */
export function readThresholds(text: string): readonly number[] {
  const value: unknown = JSON.parse(text);
  if (Array.isArray(value) && value.every((item) => typeof item === 'number')) return value;
  throw new TypeError(`${text} is no list of numbers`);
}

/** Whether two zooms lie on different sides of one of the levels, which are in rising order. */
export function isThresholdBetween(thresholds: readonly number[], zoom: number, oldZoom: number): boolean {
  const levelOf = (value: number) => thresholds.filter((threshold) => threshold <= value).length;
  return levelOf(zoom) !== levelOf(oldZoom);
}
