declare global {
  interface Window {
    /** Compares all collections, selects and text fields with their data. Returns what is wrong. */
    findWrongResults(): Promise<readonly string[]>;
  }
}

/**
 * Runs before the page's own scripts. Adds `findWrongResults`, which compares what the page shows with a plain model:
 * the provider's rows, and what the user has chosen and typed. Everything must be inside this function, since it is
 * passed to the page.
 */
export function watchResults(): void {
  interface Row {
    readonly element: HTMLElement;
    readonly key: unknown;
  }

  const rowSelectors: Readonly<Record<string, string>> = {
    'kx-table': '.kx-table-body-row',
    'kx-list-view': '.kx-listview-item-element:not(.kx-listview-item-remove)',
    'kx-data-grid': '.kx-datagrid-cell',
  };
  const collections = Object.keys(rowSelectors).join();
  const read = (value: unknown, ...path: readonly string[]): unknown =>
    path.reduce<unknown>((each, name) => (each === null ? undefined : Reflect.get(Object(each), name)), value);
  const call = (value: unknown, method: string, ...parameters: readonly unknown[]): unknown => {
    const called = read(value, method);
    return typeof called === 'function' ? Reflect.apply(called, value, parameters) : undefined;
  };
  const textOf = (value: unknown) => JSON.stringify(value) ?? 'undefined';
  const isSame = (one: unknown, other: unknown) => textOf(one) === textOf(other);
  const contextOf = (element: Element, node: Node) => call(element, 'getContextByNode', node);
  const keyAt = (element: Element, node: Node) => {
    const context = contextOf(element, node);
    return read(context, 'key') ?? read(context, 'keys', 'row');
  };
  const nameOf = ({ localName, ariaLabel, id }: Element) => `${localName} "${ariaLabel ?? id}"`;

  let press: (Row & { readonly event: PointerEvent }) | undefined;
  /** The last row that the user has clicked or tapped, and its collection. */
  let chosen: Row | undefined;
  const typedTexts = new Map<HTMLInputElement, string>();

  const forget = () => {
    press = undefined;
    chosen = undefined;
  };
  const handlePress = (event: PointerEvent) => {
    forget();
    const { target, button, shiftKey, ctrlKey, metaKey } = event;
    if (!(target instanceof Element) || button !== 0 || shiftKey || ctrlKey || metaKey) return;
    const element = target.closest<HTMLElement>(collections);
    if (!element || target.closest('input, button, a, select, textarea, thead, tfoot')) return;
    const key = keyAt(element, target);
    if (key !== undefined && key !== null) press = { element, key, event };
  };
  const handleRelease = ({ clientX, clientY, timeStamp }: PointerEvent) => {
    if (!press) return;
    const { event } = press;
    const distance = Math.hypot(clientX - event.clientX, clientY - event.clientY);
    if (distance < 8 && timeStamp - event.timeStamp < 400) chosen = press;
  };
  const handleInput = ({ target, isTrusted }: Event) => {
    // Selects only search for the text, and show their value again afterwards.
    if (isTrusted && target instanceof HTMLInputElement && target.role !== 'combobox')
      typedTexts.set(target, target.value);
  };
  const handleReport = ({ target }: Event) => {
    for (const field of typedTexts.keys())
      if (target instanceof Node && target.contains(field)) typedTexts.delete(field);
  };
  window.addEventListener('pointerdown', handlePress, true);
  window.addEventListener('pointerup', handleRelease, true);
  for (const type of ['keydown', 'pointercancel', 'hashchange']) window.addEventListener(type, forget, true);
  window.addEventListener('input', handleInput, true);
  for (const type of ['change', 'valueChanged', 'rawValueChanged', 'kxValueAction'])
    window.addEventListener(type, handleReport, true);

  /** Returns the attribute and direction by which the user has sorted. Undefined if the header can't be matched. */
  const findOrder = (element: HTMLElement) => {
    const header = element.querySelector<HTMLTableCellElement>(
      'th:is([aria-sort="ascending"], [aria-sort="descending"])',
    );
    const gridHeader = element.querySelector<HTMLElement>('[data-sort-dir]');
    if (!header && !gridHeader) return [];
    if (gridHeader) return [{ attribute: keyAt(element, gridHeader), direction: gridHeader.dataset.sortDir }];
    const columns = read(element, 'columns');
    const column =
      Array.isArray(columns) && columns.find(({ headerText }) => headerText && headerText === header?.abbr);
    const attribute = read(column, 'sortProperty') ?? read(column, 'field');
    return attribute ? [{ attribute, direction: header?.ariaSort }] : undefined;
  };

  /** Returns the keys of all rows in the displayed order. Undefined if that would take the provider too long. */
  const findKeys = async (element: HTMLElement): Promise<readonly unknown[] | undefined> => {
    const data = Object(read(element, 'data'));
    const speed = read(call(data, 'getCapability', 'fetchFirst'), 'iterationSpeed');
    const order = findOrder(element);
    if (speed !== 'immediate' || !order || 'getChildDataProvider' in data || 'getPage' in data) return undefined;
    const parameters = { size: -1, ...(order.length > 0 && { sortCriteria: order }) };
    const answer = await data.fetchFirst(parameters)[Symbol.asyncIterator]().next();
    return answer.value.metadata.map(({ key }: { readonly key: unknown }) => key);
  };

  const findRows = (element: HTMLElement): readonly Row[] =>
    [...element.querySelectorAll<HTMLElement>(rowSelectors[element.localName] ?? '')]
      .map((row) => ({ element: row, key: keyAt(element, row), top: row.getBoundingClientRect().top }))
      .filter(({ key }) => key !== undefined)
      .sort((one, other) => one.top - other.top);

  const isSelectedIn = (element: HTMLElement, keys: readonly unknown[]) => {
    if (element.localName !== 'kx-data-grid') {
      const selected = read(element, 'selected');
      return (key: unknown) => call(read(selected, 'row') ?? selected, 'has', key) === true;
    }
    const ranges = read(element, 'selection');
    const indexOf = (key: unknown) => keys.findIndex((each) => isSame(each, key));
    return (key: unknown) =>
      Array.isArray(ranges) &&
      ranges.some(({ startKey, endKey }) => {
        const [from, to] = [startKey?.row ?? keys[0], endKey?.row ?? keys.at(-1)];
        return indexOf(from) <= indexOf(key) && indexOf(key) <= indexOf(to);
      });
  };

  const checkCollection = async (element: HTMLElement): Promise<readonly string[]> => {
    const keys = await findKeys(element);
    if (!keys || !element.checkVisibility()) return [];
    const rows = findRows(element);
    const shown = rows.map(({ key }) => key).filter((key, at, all) => at === 0 || !isSame(key, all[at - 1]));
    const start = keys.findIndex((key) => isSame(key, shown[0]));
    const expected = keys.slice(Math.max(0, start), Math.max(0, start) + shown.length);
    const found = isSame(shown, expected) ? [] : [`shows the rows ${textOf(shown)} instead of ${textOf(expected)}`];
    const isSelected = isSelectedIn(element, keys);
    const canSelectRows = /"row":"(single|multiple)"|^"(single|multiple)"/.test(textOf(read(element, 'selectionMode')));
    const wrong = rows.filter((row) => row.element.classList.contains('kx-selected') !== isSelected(row.key));
    if (canSelectRows && wrong.length > 0)
      found.push(`marks other rows than the selected ones: ${textOf(wrong.map(({ key }) => key))}`);
    const current = read(element, 'currentItem') ?? read(element, 'currentRow') ?? read(element, 'currentCell');
    const currentKey = read(current, 'rowKey') ?? read(current, 'keys', 'row') ?? read(current, 'key') ?? current;
    const wasChosen = chosen?.element === element && keys.some((key) => isSame(key, chosen?.key));
    if (wasChosen && !read(element, 'disabled') && !isSame(currentKey, chosen?.key))
      found.push(`has the current row ${textOf(currentKey)}, but the user has chosen ${textOf(chosen?.key)}`);
    return found.map((text) => `${nameOf(element)} ${text}`);
  };

  const checkTypedTexts = (): readonly string[] =>
    [...typedTexts].flatMap(([field, text]) => {
      if (field === document.activeElement) return [];
      typedTexts.delete(field);
      return field.isConnected && field.value === text
        ? []
        : [`"${text}" is lost without an event in ${nameOf(field)}`];
    });

  const checkSelect = (element: HTMLElement): readonly string[] => {
    const input = element.querySelector('input');
    // While the list is open, the field contains what the user searches for.
    if (!input || input.ariaExpanded === 'true') return [];
    const text = input.value;
    const [value, item] = [read(element, 'value') ?? null, read(element, 'valueItem')];
    if (element.contains(document.activeElement)) return [];
    if (value === null) return text === '' ? [] : [`${nameOf(element)} shows "${text}", but has no value`];
    const itemText = read(element, 'itemText');
    const expected = typeof itemText === 'string' ? read(item, 'data', itemText) : undefined;
    const isWrong = typeof expected === 'string' && isSame(read(item, 'key'), value) && text !== expected;
    return isWrong ? [`${nameOf(element)} shows "${text}" instead of "${expected}"`] : [];
  };

  window.findWrongResults = async () => {
    const all = [...document.querySelectorAll<HTMLElement>(`#stage :is(${collections})`)];
    const selects = [...document.querySelectorAll<HTMLElement>('#stage kx-select-single')];
    const found = await Promise.all(all.map(checkCollection));
    return [...found.flat(), ...checkTypedTexts(), ...selects.flatMap(checkSelect)];
  };
}
