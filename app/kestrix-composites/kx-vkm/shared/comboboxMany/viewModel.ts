import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import type { DataProvider } from 'kxs/kxdataprovider';
import { observable } from 'kxs/kxobservable';
import { translate } from '../../../../i18n/translate.ts';
import { readRows } from './readRows.ts';

export interface ComboboxManyProperties {
  value?: readonly string[] | null;
  /** What is suggested. Other texts are taken as well. */
  readonly options?: DataProvider | null;
  readonly maximumResultCount?: number;
  readonly labelEdge?: 'inside';
  readonly labelHint?: string;
  readonly describedBy?: string;
  readonly disabled?: boolean;
}

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** A field for several texts, each of which becomes a chip once the user is done with it. */
export class ComboboxManyViewModel implements ViewModel<ComboboxManyProperties> {
  readonly translate = translate;
  readonly text = observable('');
  readonly #suggestions = observable<readonly string[]>([]);
  #readings = 0;

  constructor(private readonly context: ViewModelContext<ComboboxManyProperties>) {}

  get entries(): readonly string[] {
    return this.context.properties.value ?? [];
  }

  get #matches(): readonly string[] {
    const text = this.text.value.trim().toLowerCase();
    if (!text) return [];
    return this.#suggestions.value.filter(
      (suggestion) =>
        suggestion.toLowerCase().includes(text) && !this.entries.some((entry) => isSame(entry, suggestion)),
    );
  }

  get shownMatches(): readonly string[] {
    return this.#matches.slice(0, this.context.properties.maximumResultCount);
  }

  get hasMoreMatches(): boolean {
    return this.#matches.length > this.shownMatches.length;
  }

  connected(): void {
    void this.#read();
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'options') void this.#read();
  }

  /** The whole field is there to write in. */
  takeTap(): void {
    this.#focus();
  }

  /** People separate what they paste by commas, and those who type do so out of habit. */
  type({ target }: Event): void {
    if (!(target instanceof HTMLInputElement)) return;
    const parts = target.value.split(/[,;\n]/);
    this.text.value = parts.pop() ?? '';
    if (parts.length === 0) return;
    target.value = this.text.peek();
    this.#add(parts);
  }

  handleKey(event: KeyboardEvent): void {
    if (event.key !== 'Enter' || event.isComposing || !this.text.peek().trim()) return;
    event.preventDefault();
    this.#finish();
  }

  /** What was typed is not lost when the user goes on to the next field, or saves. */
  leave({ relatedTarget }: FocusEvent): void {
    const isInside = relatedTarget instanceof Node && this.context.element.contains(relatedTarget);
    if (!isInside) this.#finish();
  }

  pick(_event: Event, { data }: { readonly data: string }): void {
    this.text.value = data;
    this.#finish();
    this.#focus();
  }

  remove(_event: Event, { data }: { readonly data: string }): void {
    this.#write(this.entries.filter((entry) => entry !== data));
  }

  /** Some browsers give buttons no focus, and the field would count as left. */
  keepFocus(event: Event): void {
    event.preventDefault();
  }

  #finish(): void {
    const text = this.text.peek();
    this.text.value = '';
    const input = this.context.element.querySelector('input');
    if (input) input.value = '';
    this.#add([text]);
  }

  #add(texts: readonly string[]): void {
    const entries = [...this.entries];
    for (const text of texts.map((given) => given.trim())) {
      if (text && !entries.some((entry) => isSame(entry, text))) entries.push(text);
    }
    if (entries.length > this.entries.length) this.#write(entries);
  }

  #write(entries: readonly string[]): void {
    this.context.properties.value = entries;
  }

  #focus(): void {
    this.context.element.querySelector('input')?.focus({ preventScroll: true });
  }

  async #read(): Promise<void> {
    const reading = ++this.#readings;
    const rows = await readRows(this.context.properties.options);
    if (reading === this.#readings) this.#suggestions.value = rows.map(({ label }) => label);
  }
}
