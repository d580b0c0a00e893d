/*
 * Keeps the key in `value`, the row in `valueItem` and the text in the input in agreement. For a
 * new key, _SetDisplayValue reuses the row at hand if its key matches and otherwise fetches it
 * from the provider; either way #show writes text and row together. A choice from the list runs
 * through #choose, and option changes and refreshes that come in meanwhile wait in a queue until
 * no choice is being written. Provider events lead to the same lookup, or empty the value if its
 * row was removed.
 */
import type { ElementOf } from '../../elements/element.ts';
import { requireVisibleValue } from '../../inputs/editableValue/requireVisibleValue.ts';
import { VALIDATION_MODE } from '../../inputs/editableValue/validationRequest.ts';
import { showLoading } from '../../inputs/editableValue/waiting.ts';
import { isPromise } from '../../kernel/isPromise.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { LatestRequest } from '../../kernel/latestRequest.ts';
import { Logger } from '../../kernel/logger.ts';
import { isPlainRecord } from '../../kernel/plainRecord.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { MutationDetail } from '../../providers/events.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';
import { MoveJoiner } from '../../providers/moveJoiner.ts';
import { findRemovedKeys } from '../../providers/mutationParts.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { LookupRetry } from '../kxselectbase/lookupRetry.ts';
import { SelectBase } from '../kxselectbase/selectBase.ts';
import { isPlaceholder, placeholderItem, type ValueItem } from '../kxselectbase/valueItem.ts';
import { getItemText } from '../listbox/itemText.ts';
import { kxSelectSingle, type SelectSingleOptions } from './selectSingleOptions.ts';

declare global {
  interface HTMLElementTagNameMap {
    'kx-select-single': ElementOf<typeof kxSelectSingle, SelectSingle>;
  }
}

const internalFlags = { _context: { internalSet: true, writeback: true } };

/** A field for choosing one row from a list. */
export class SelectSingle extends SelectBase<SelectSingleOptions> {
  static override readonly widgetName = 'kxSelectSingle';
  static override readonly defaults = kxSelectSingle.defaults;

  /**
   * Shared by all lookups. Starting a new one makes the earlier ones outdated, so a slow answer
   * can't replace the row of a newer value.
   */
  readonly #rowRequest = new LatestRequest();
  /**
   * The callback reads the value when it runs, so a retry looks up the current value, which may
   * differ from the one that failed.
   */
  readonly #retry = new LookupRetry(this.element, () => this.#refetchItem());
  /**
   * Ends the indicator of the last lookup. Without a provider nothing else ends it, so the next
   * lookup has to. It can be called again after the indicator has ended.
   */
  #endLoading: (() => void) | undefined;
  #stopListening: (() => void) | undefined;
  /** The row that the user has chosen, while it is being written. */
  #chosen: ValueItem | undefined;
  /** Number of choices that are being written. */
  #pendingChoices = 0;
  /** Changes that the application makes while a choice is being written, for example in a listener. */
  #deferredChanges: (() => void)[] = [];
  #messagesShown: Promise<void> | undefined;
  /** The current value if the list has no row for it and its text is unknown. The field then looks empty. */
  #valueWithoutRow: unknown = null;

  override refresh(): void {
    if (this.#pendingChoices > 0) this.#deferredChanges.push(() => this.refresh());
    else super.refresh();
  }

  _NotifyMessagingStrategyQueueAction(shown: Promise<void>): void {
    this.#messagesShown = shown;
  }

  protected override _ComponentCreate(): void {
    const { key } = assertHasData(this.option('valueItem'));
    // An explicit value wins over the item: an item with key 7 sets the value to 7 if there is
    // none, but a value of 3 stays 3.
    if (!isPlaceholder(key) && isPlaceholder(this.readOption('value'))) this.store.write('value', key);
    super._ComponentCreate();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#listenToProvider();
  }

  protected override _ReleaseResources(): void {
    this.#stopListening?.();
    super._ReleaseResources();
  }

  /** Returns the value instead of its text, because the value is what is validated. */
  override _GetDisplayValue(): unknown {
    return this.readOption('value');
  }

  override _getImplicitRequiredValidator(): ValidatorLike {
    // Suppose the list has no row for value 5 and its text is unknown: #valueWithoutRow is 5, so 5
    // counts as not visible. If the user then chooses a new row with key 5, #chosen makes it count
    // as visible before #valueWithoutRow is reset. An empty value is left to the inherited
    // validator.
    const isVisible = (value: unknown) =>
      isPlaceholder(value) || !equals(value, this.#valueWithoutRow) || equals(value, this.#chosen?.key);
    return requireVisibleValue(super._getImplicitRequiredValidator(), isVisible);
  }

  override _SetDisplayValue(value: unknown): void {
    // Starts a request even for an empty value, so that a fetch still running for the previous
    // value is ignored.
    const isLatest = this.#rowRequest.start();
    this.#endLoading?.();
    if (isPlaceholder(value)) {
      this.#show(placeholderItem);
      return;
    }
    // The chosen row comes first, because `valueItem` may still hold the previous row while the
    // choice is being written.
    const knownItem = this.#chosen ?? this.option('valueItem') ?? placeholderItem;
    if (!isPlaceholder(knownItem.data) && equals(knownItem.key, value)) {
      this.#show(knownItem);
      return;
    }
    // Removes the text of the previous row, which would otherwise stand for the new value until
    // the fetch ends.
    this._ShowText('');
    void this.#fetchRow(value, isLatest);
  }

  override _SetRawValue(): void {}

  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    if (this.#pendingChoices === 0) super._setOptions(values, flags);
    else this.#deferredChanges.push(() => this.writeOptions(Object.fromEntries(values), flags));
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    // Checked before the base class gets the value, so a bad item throws without replacing the
    // current one.
    if (name === 'valueItem') assertHasData(value);
    super._setOption(name, value, flags);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'data') {
      // Listens to the new provider before the lookup. The row is fetched even if it's known,
      // because the new data may have another text for the same key.
      this.#listenToProvider();
      this._UpdateListData();
      this.#refetchItem();
    } else if (name === 'valueItem') {
      this.#updateFromValueItem();
    } else if (name === 'itemText') {
      this._ShowText(this._GetItemText(this.option('valueItem') ?? placeholderItem));
      this._UpdateListData();
    }
  }

  protected override _AfterSetOptionValue(name: string, flags: OptionFlags): void {
    // It isn't known yet whether the list has a row for the new value.
    this.#valueWithoutRow = null;
    super._AfterSetOptionValue(name, flags);
  }

  protected override _GetItemText(item: ValueItem): string {
    return getItemText(item, this.option('itemText') ?? 'label');
  }

  protected override _HandleSelection(item: ValueItem | null, event: Event): void {
    // Clearing passes placeholderItem itself, which #choose recognizes by identity.
    void this.#choose(item ?? placeholderItem, event);
  }

  async #choose(item: ValueItem, event: Event): Promise<void> {
    const previousValue = this.readOption('value');
    const release = this._AddBusyState('the change of the value');
    this.#pendingChoices += 1;
    this.#chosen = item;
    try {
      const request = { validationMode: VALIDATION_MODE.VALIDATORS_ONLY, doValueChangeCheck: false };
      const result = this._SetValue(item.key, event, request);
      // Waits only for a promise. After a synchronous write, the event below is triggered within
      // the same call.
      const isWritten = isPromise(result) ? await result : result;
      this.#chosen = undefined;
      if (isWritten) this._trigger('valueAction', event, { valueItem: item, previousValue });
      else if (item === placeholderItem) this._ShowText('');
      // The promise can arrive through _NotifyMessagingStrategyQueueAction while the value is
      // being written, so it's read only now.
      if (this.#messagesShown) await this.#messagesShown;
      this._RestoreText();
      // After a blur the user has left the field, and focusing it would pull them back.
      if (event.type !== 'blur') this.input.focus({ preventScroll: true });
      this._CloseDropdown();
    } finally {
      this.#messagesShown = undefined;
      this.#chosen = undefined;
      // Must come before #runDeferredChanges, which does nothing while the count is above zero.
      this.#pendingChoices -= 1;
      release();
      this.#runDeferredChanges();
    }
  }

  #runDeferredChanges(): void {
    // Checks the count before each change, because a replayed change may start another choice. The
    // rest then stays queued, in order, until that choice ends.
    while (this.#pendingChoices === 0) {
      const next = this.#deferredChanges.shift();
      if (!next) return;
      next();
    }
  }

  #show(item: ValueItem): void {
    const text = this._GetItemText(item);
    this._ShowText(text);
    // A value without a text looks like an empty field.
    this.widget().classList.toggle('kx-has-no-value', text === '');
    this.writeOption('valueItem', item, internalFlags);
  }

  /**
   * Finds the row of a value. Keeps values without a row: their list may arrive later, or no longer contain old values.
   * Their text stays visible if it's known.
   */
  async #fetchRow(value: unknown, isLatest: () => boolean): Promise<void> {
    const { provider } = this;
    // Local data arrives immediately. Showing dozens of loading indicators would only slow down a form.
    const isLocal = provider?.getCapability('fetchFirst')?.iterationSpeed === 'immediate';
    const endLoading = isLocal ? undefined : showLoading(this);
    this.#endLoading = endLoading;
    // The loading indicator stays until there is data. The value is then looked up again.
    if (!provider) return;
    // Taken after the check for a provider, because that early return skips the `finally` block
    // that releases it.
    const release = isLocal ? undefined : this._AddBusyState('the selected row');
    try {
      const { results } = await provider.fetchByKeys({ keys: setOfKeys([value]) });
      const found = results.get(value);
      if (!isLatest()) return;
      this.#retry.handleSuccess();
      this.#showRow(value, found);
    } catch (reason) {
      Logger.warn('Select: fetchByKeys promise was rejected: %o', reason);
      // An outdated lookup that fails is logged, but doesn't cause a retry.
      if (isLatest()) this.#retry.handleFailure(this.resources);
    } finally {
      // Ends this lookup's own indicator, not #endLoading, which may already belong to a newer
      // lookup.
      endLoading?.();
      release?.();
    }
  }

  #showRow(value: unknown, row: Omit<ValueItem, 'key'> | undefined): void {
    // For value 5, a found row is shown first. Without one, the last item stays if it has key 5
    // and data. Otherwise the field shows the placeholder and #valueWithoutRow becomes 5.
    const lastItem = this.option('valueItem') ?? placeholderItem;
    const isKnown = !isPlaceholder(lastItem.data) && equals(lastItem.key, value);
    const previousValueWithoutRow = this.#valueWithoutRow;
    this.#valueWithoutRow = row || isKnown ? null : value;
    this.#show(row ? { key: value, ...row } : isKnown ? lastItem : placeholderItem);
    // Avoids announcing the same error again after each change of the data.
    const hasChanged = !equals(previousValueWithoutRow, this.#valueWithoutRow);
    // The first failed lookup of 5 changes #valueWithoutRow from null to 5 and gets here; a second
    // one leaves it at 5 and doesn't.
    if (hasChanged && this._IsRequired()) this._AfterSetOptionRequired();
  }

  #refetchItem(): void {
    const value = this.readOption('value');
    if (isPlaceholder(value)) return;
    this.#endLoading?.();
    void this.#fetchRow(value, this.#rowRequest.start());
  }

  #updateFromValueItem(): void {
    const item = this.option('valueItem') ?? placeholderItem;
    const value = this.readOption('value');
    // With value 3, an item with key 3 just updates the row and text, while one with key 7 changes
    // the value to 7. An item without a key empties the value.
    if (equals(item.key ?? null, value)) this.#showRow(value, item);
    else this.#writeValue(item.key ?? null);
  }

  #writeValue(value: unknown): void {
    this.writeOption('value', value, internalFlags);
    // Resets #valueWithoutRow, which still describes the previous value.
    this._AfterSetOptionValue('value', internalFlags);
  }

  #listenToProvider(): void {
    this.#stopListening?.();
    const { provider } = this;
    if (!provider) return;
    const moves = new MoveJoiner((detail) => this.#handleMutation(detail));
    const onRefresh = () => this.#refetchItem();
    provider.addEventListener('mutate', moves.handleEvent);
    provider.addEventListener('refresh', onRefresh);
    // Holds on to the provider that was subscribed to, because `this.provider` may be a different
    // one by the time this runs.
    this.#stopListening = () => {
      this.#stopListening = undefined;
      provider.removeEventListener('mutate', moves.handleEvent);
      moves.drop();
      provider.removeEventListener('refresh', onRefresh);
    };
  }

  #handleMutation(detail: MutationDetail): void {
    const value = this.readOption('value');
    if (!findRemovedKeys(detail).some((key) => equals(key, value))) {
      // The selected row wasn't removed, but its data may have changed.
      this.#refetchItem();
      return;
    }
    Logger.warn('Select: selected value removed from data provider');
    this.#writeValue(null);
  }
}

/** Throws if a row has a key, but no data. */
function assertHasData(item: unknown): Partial<ValueItem> {
  // Anything but a plain record, such as null, counts as the placeholder. `{ key: 4 }` throws, `{
  // key: 4, data: {} }` passes.
  const valueItem: Partial<ValueItem> = isPlainRecord(item) ? item : placeholderItem;
  if (!isPlaceholder(valueItem.key) && isPlaceholder(valueItem.data)) {
    throw new Error('Select Single: value-item contains key but no data');
  }
  return valueItem;
}

defineWidget(kxSelectSingle, SelectSingle);
