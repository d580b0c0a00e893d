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

  interface DataRow {
    readonly key: unknown;
    readonly data: unknown;
  }

  /** The user's last selection or arrow key in a collection. */
  interface Choice {
    readonly element: HTMLElement;
    /**
     * Keys of the rows that can be the current one now. There are several if an arrow key may have had no effect,
     * because rows were loading.
     */
    readonly keys: readonly unknown[];
    /** Undefined if the user has pressed an arrow key. */
    readonly selection?: {
      /** Whether each row was selected before the press, by the text of its key. */
      readonly before: ReadonlyMap<string, boolean>;
      /** True if the user adds to the selection, or removes from it. Undefined if that depends on the theme. */
      readonly keepsOthers?: boolean | undefined;
    };
  }

  /** Text that the user has typed into an input. */
  interface TypedText {
    readonly text: string;
    readonly row: Row | undefined;
    /** The field. It can replace its input, for example while it's read-only. */
    readonly field: Element | undefined;
    /** The outermost element around the input. Some buttons in the workbench replace it, together with its texts. */
    readonly sample: Element | undefined;
  }

  const rowSelectors: Readonly<Record<string, string>> = {
    'kx-table': '.kx-table-body-row',
    'kx-list-view': '.kx-listview-item-element:not(.kx-listview-item-remove)',
    'kx-data-grid': '.kx-datagrid-cell',
    'kx-tree-view': '.kx-treeview-item:not(.kx-listview-item-remove)',
    'kx-stream-list': '.kx-stream-list-item, .kx-stream-list-group',
    'kx-waterfall-layout': '.kx-waterfalllayout-item',
  };
  const collections = Object.keys(rowSelectors).join();
  const fieldTags =
    'kx-input-text, kx-input-password, kx-text-area, kx-select-single, kx-select-one, kx-combobox-one, kx-c-input-text, kx-c-text-area';
  const read = (value: unknown, ...path: readonly string[]): unknown =>
    path.reduce<unknown>((each, name) => (each === null ? undefined : Reflect.get(Object(each), name)), value);
  const call = (value: unknown, method: string, ...parameters: readonly unknown[]): unknown => {
    const called = read(value, method);
    return typeof called === 'function' ? Reflect.apply(called, value, parameters) : undefined;
  };
  const textOf = (value: unknown) => JSON.stringify(value) ?? 'undefined';
  const isSame = (one: unknown, other: unknown) => textOf(one) === textOf(other);
  const keyAt = (element: HTMLElement, node: Element): unknown => {
    if ('getContextByNode' in element) {
      const context = call(element, 'getContextByNode', node);
      return read(context, 'key') ?? read(context, 'keys', 'row');
    }
    // These lists don't tell the key of a row, so the templates in the workbench write it into the row.
    const row = node.closest(rowSelectors[element.localName] ?? '');
    return row?.querySelector<HTMLElement>('[data-row-key]')?.dataset.rowKey;
  };
  /** Returns the custom elements around an element, starting with the innermost. */
  const findCustomElements = (element: Element): readonly Element[] => {
    const found: Element[] = [];
    for (let each: Element | null = element; each && each.id !== 'stage'; each = each.parentElement)
      if (each.localName.includes('-')) found.push(each);
    return found;
  };
  const nameOf = ({ localName, ariaLabel, id }: Element) => `${localName} "${ariaLabel ?? id}"`;

  const notRows = 'input, button, a, select, textarea, thead, tfoot, kx-selector, .kx-treeview-disclosure-icon';
  let press: (Choice & { readonly event: PointerEvent }) | undefined;
  let chosen: Choice | undefined;
  let lastScroll = Number.NEGATIVE_INFINITY;
  /** Elements that are scrolling, for example after a swipe. */
  const scrolling = new Set<EventTarget | null>();
  const typedTexts = new Map<HTMLInputElement, TypedText>();

  const findRows = (element: HTMLElement): readonly Row[] =>
    [...element.querySelectorAll<HTMLElement>(rowSelectors[element.localName] ?? '')]
      .map((row) => ({ element: row, key: keyAt(element, row), top: row.getBoundingClientRect().top }))
      .filter((row) => row.key !== undefined && row.element.checkVisibility())
      // Cards are next to each other, but their elements are in the order of the data.
      .sort((one, other) => (element.localName === 'kx-waterfall-layout' ? 0 : one.top - other.top));

  /** Returns the keys of the rows. Cells next to each other belong to the same row. */
  const keysOf = (rows: readonly Row[]): readonly unknown[] =>
    rows.map(({ key }) => key).filter((key, at, all) => at === 0 || !isSame(key, all[at - 1]));

  const forget = () => {
    press = undefined;
    chosen = undefined;
  };
  const handlePress = (event: PointerEvent) => {
    forget();
    const { target, button, shiftKey, ctrlKey, metaKey, pointerType } = event;
    // A tap on a list that is still moving only stops it.
    if (event.timeStamp - lastScroll < 200) return;
    if (!(target instanceof Element) || button !== 0 || shiftKey) return;
    const element = target.closest<HTMLElement>(collections);
    if (!element || target.closest(notRows)) return;
    const key = keyAt(element, target);
    if (key === undefined || key === null) return;
    const before = new Map<string, boolean>(
      findRows(element).map((row) => [textOf(row.key), row.element.classList.contains('kx-selected')]),
    );
    const isSingle = /"row":"single"|^"single"/.test(textOf(read(element, 'selectionMode')));
    const keepsOthers = !isSingle && (ctrlKey || metaKey || (pointerType === 'touch' ? undefined : false));
    press = { element, keys: [key], selection: { before, keepsOthers }, event };
  };
  /** Arrow keys move to the next displayed row, also if the data has another order. */
  const handleKey = ({ key, target, shiftKey, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
    const previous = chosen;
    forget();
    // Discards what the user has typed into a cell.
    if (key === 'Escape') typedTexts.clear();
    const direction = key === 'ArrowDown' ? 1 : key === 'ArrowUp' ? -1 : 0;
    const element = target instanceof Element && !target.closest(notRows) && target.closest<HTMLElement>(collections);
    if (!element || direction === 0 || shiftKey || ctrlKey || metaKey || altKey) return;
    if (element.localName === 'kx-waterfall-layout' || read(element, 'display') === 'card') return;
    const active = element.querySelector('tr.kx-table-active-element') ?? document.activeElement;
    const from =
      previous?.element === element && !previous.selection ? previous.keys : [active && keyAt(element, active)];
    const shown = keysOf(findRows(element));
    const next = from.map((each) => shown[shown.findIndex((one) => isSame(one, each)) + direction]);
    // The next row may not be loaded yet, or the keys move through the headers.
    if (from.some((each) => !shown.some((one) => isSame(one, each))) || next.includes(undefined)) return;
    chosen = { element, keys: [...from, ...next] };
  };
  const handleRelease = ({ clientX, clientY, timeStamp }: PointerEvent) => {
    if (!press) return;
    const { event } = press;
    const distance = Math.hypot(clientX - event.clientX, clientY - event.clientY);
    if (distance < 8 && timeStamp - event.timeStamp < 400) chosen = press;
  };
  const handleInput = ({ target, isTrusted }: Event) => {
    // Dialogs discard their texts when the user cancels them.
    if (!isTrusted || !(target instanceof HTMLInputElement) || !target.closest('#stage')) return;
    // Selects only search for the text, and show their value again afterwards.
    const isSearch =
      (target.role === 'combobox' && !target.closest('kx-combobox-one, kx-combobox-many')) ||
      target.matches('.kx-vkm-input-text-select-country-input');
    const element = target.closest<HTMLElement>(collections);
    const row = element ? { element, key: keyAt(element, target) } : undefined;
    const elements = findCustomElements(target);
    const field = elements.find((each) => !each.matches(collections));
    // After being moved, a field can have another input, in which the user continues the text.
    for (const [input, typed] of typedTexts)
      if (!input.isConnected && field && typed.field === field) typedTexts.delete(input);
    if (!isSearch) typedTexts.set(target, { text: target.value, row, field, sample: elements.at(-1) });
  };
  const handleReport = ({ target, type }: Event) => {
    for (const [input, { field }] of typedTexts) {
      // The browser's event doesn't mean that the element around the input has taken over the text.
      const isReported = type !== 'change' || !input.closest('.kx-text-field-container');
      const isAround = target instanceof Node && (target.contains(input) || target === field);
      if (isReported && isAround) typedTexts.delete(input);
    }
  };
  window.addEventListener('pointerdown', handlePress, true);
  window.addEventListener('pointerup', handleRelease, true);
  const handleScroll = ({ target, type, timeStamp }: Event) => {
    if (type === 'scrollend') {
      scrolling.delete(target);
      return;
    }
    scrolling.add(target);
    lastScroll = timeStamp;
  };
  for (const type of ['scroll', 'scrollend'])
    window.addEventListener(type, handleScroll, { capture: true, passive: true });
  window.addEventListener('keydown', handleKey, true);
  for (const type of ['pointercancel', 'hashchange']) window.addEventListener(type, forget, true);
  window.addEventListener('input', handleInput, true);
  for (const type of ['change', 'valueChanged', 'kxValueAction', 'objectiveAdd', 'objectiveEdit'])
    window.addEventListener(type, handleReport, true);

  /** Returns the attribute and direction by which the user has sorted. Undefined if the header can't be matched. */
  const findOrder = (element: HTMLElement) => {
    const header = element.querySelector<HTMLTableCellElement>(
      'th:is([aria-sort="ascending"], [aria-sort="descending"])',
    );
    const gridHeader = element.querySelector<HTMLElement>('[data-sort-dir]');
    // The sorted column of a grid may be out of view.
    if (!header && !gridHeader)
      return read(element, 'scrollPosition', 'x') && 'currentCell' in element ? undefined : [];
    if (gridHeader) return [{ attribute: keyAt(element, gridHeader), direction: gridHeader.dataset.sortDir }];
    const columns = read(element, 'columns');
    const column =
      Array.isArray(columns) && columns.find(({ headerText }) => headerText && headerText === header?.abbr);
    const attribute = read(column, 'sortProperty') ?? read(column, 'field');
    return attribute ? [{ attribute, direction: header?.ariaSort }] : undefined;
  };

  /** Returns all rows of the data in the displayed order. Undefined if that would take the provider too long. */
  const findData = async (element: HTMLElement): Promise<readonly DataRow[] | undefined> => {
    const data = Object(read(element, 'data'));
    const speed = read(call(data, 'getCapability', 'fetchFirst'), 'iterationSpeed');
    const order = findOrder(element);
    if (speed !== 'immediate' || !order || 'getPage' in data) return undefined;
    const parameters = { size: -1, ...(order.length > 0 && { sortCriteria: order }) };
    const expanded = read(element, 'expanded');
    const readLevel = async (provider: typeof data): Promise<readonly DataRow[]> => {
      const { value } = await provider.fetchFirst(parameters)[Symbol.asyncIterator]().next();
      const groups = value.metadata.map(async ({ key }: { readonly key: unknown }, at: number) => {
        const children = call(expanded, 'has', key) === true ? call(data, 'getChildDataProvider', key) : null;
        return [{ key, data: value.data[at] }, ...(children ? await readLevel(children) : [])];
      });
      return (await Promise.all(groups)).flat();
    };
    // Some samples never load, or fail on purpose.
    const timeout = new Promise<undefined>((resolve) => setTimeout(resolve, 2000));
    return Promise.race([readLevel(data).catch(() => undefined), timeout]);
  };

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

  const findScroller = (row: Element | undefined): Element | undefined => {
    for (let each = row?.parentElement; each && each !== document.body; each = each.parentElement)
      if (/auto|scroll/.test(getComputedStyle(each).overflowY)) return each;
    return undefined;
  };

  /** Returns the top of the visible rows, in pixels from the top of the window. */
  const findViewTop = (element: HTMLElement, scroller: Element): number => {
    const covers = element.querySelectorAll('thead, .kx-table-add-row-placeholder, .kx-datagrid-column-header-cell');
    const edges = [...covers].map((cover) => cover.getBoundingClientRect().bottom);
    return Math.max(scroller.getBoundingClientRect().top, ...edges);
  };

  const checkScrollPosition = (element: HTMLElement, rows: readonly Row[]): readonly string[] => {
    const scroller = findScroller(rows[0]?.element);
    const position = read(element, 'scrollPosition');
    if (!scroller || !element.contains(scroller) || !('scrollPosition' in element)) return [];
    const [y, offset] = [Number(read(position, 'y') ?? 0), Number(read(position, 'offsetY') ?? 0)];
    if (Math.abs(y - scroller.scrollTop) > 2)
      return [`is scrolled to ${scroller.scrollTop}, but its scroll position is ${textOf(position)}`];
    const key = read(position, 'rowKey') ?? read(position, 'key');
    const row = rows.find((each) => isSame(each.key, key))?.element;
    const isAtTop = row && Math.abs(row.getBoundingClientRect().top + offset - findViewTop(element, scroller)) < 3;
    return isAtTop || key === undefined || key === null
      ? []
      : [`has another row at the top than in its scroll position ${textOf(position)}`];
  };

  /**
   * Remembers the visible rows. Returns a function that describes the jump if all of them have moved. A single change
   * of the data at the top may move them by one row.
   */
  const watchPosition = (element: HTMLElement): (() => readonly string[]) => {
    const rows = findRows(element);
    const scroller = findScroller(rows[0]?.element);
    // At the very top, new rows may push the others down.
    if (!scroller || !element.contains(scroller) || scroller.scrollTop < 1) return () => [];
    // The collection follows the row in which the user is typing, or whose menu is open.
    const { activeElement } = document;
    const isTyping = element.contains(activeElement) && activeElement?.matches('input, textarea');
    if (isTyping || activeElement?.closest('.kx-menu')) return () => [];
    const placesOf = (all: readonly Row[]) => {
      const { top, bottom } = scroller.getBoundingClientRect();
      return (
        all
          .map(({ element: row, key }) => ({ key, ...row.getBoundingClientRect().toJSON() }))
          // The browser keeps the first row in place, even if only its border is visible.
          .filter((place) => place.bottom > top - 2 && place.top < bottom)
          .map((place) => ({ key: place.key, top: Math.round(place.top - top), height: place.height }))
      );
    };
    const before = placesOf(rows);
    return () => {
      const after = placesOf(findRows(element));
      const isAtEnd = scroller.scrollTop + scroller.clientHeight > scroller.scrollHeight - 2;
      const isInPlace = (place: (typeof before)[number]) =>
        after.some((each) => isSame(each.key, place.key) && Math.abs(each.top - place.top) < place.height + 8);
      return isAtEnd || before.length === 0 || before.some(isInPlace)
        ? []
        : [`${nameOf(element)} jumped while its data changed, from ${textOf(before)} to ${textOf(after)}`];
    };
  };

  /** Finds rows that still show older values than the data. */
  const findStaleRows = (element: HTMLElement, rows: readonly Row[], all: readonly DataRow[]): readonly Row[] => {
    const columns: unknown = read(element, 'columns');
    const plainColumns = (Array.isArray(columns) ? columns : []).filter(
      ({ renderer, template }) => !renderer && !template,
    );
    const attributes = [...plainColumns.map(({ field }) => String(field)), 'name', 'title', 'OrganizationName'];
    const dataByKey = new Map(all.map(({ key, data }) => [textOf(key), data]));
    const { activeElement } = document;
    return rows.filter(({ element: row, key }) => {
      const data = dataByKey.get(textOf(key));
      const column = read(call(element, 'getContextByNode', row), 'keys', 'column');
      const values = (column === undefined ? attributes : [String(column)]).map((name) => read(data, name));
      const texts = values.filter((value) => /string|number/.test(typeof value)).map((value) => String(value).trim());
      // A row stays as it is while the user is typing in it.
      const isTyping = row.contains(activeElement) && activeElement?.matches('input') === true;
      return !isTyping && !texts.every((text) => row.textContent?.includes(text));
    });
  };

  /** Compares the selection with the row that the user has clicked or tapped. */
  const findWronglySelected = (rows: readonly Row[], isSelected: (key: unknown) => boolean): readonly Row[] =>
    rows.filter(({ key }) => {
      const { keys = [], selection } = chosen ?? {};
      const wasSelected = selection?.before.get(textOf(key));
      if (!selection || wasSelected === undefined) return false;
      // Some themes deselect the only selected row.
      if (isSame(key, keys[0])) return !wasSelected && !isSelected(key);
      return isSelected(key) ? !wasSelected || selection.keepsOthers === false : wasSelected && selection.keepsOthers;
    });

  const checkCollection = async (element: HTMLElement): Promise<readonly string[]> => {
    // Trees with this selection mode don't support changes of single rows.
    const isFixed = read(element, 'selectionMode') === 'leafOnly';
    const data = isFixed ? undefined : await findData(element);
    if (!data || !element.checkVisibility()) return [];
    const keys = data.map(({ key }) => key);
    const rows = findRows(element);
    const shown = keysOf(rows);
    const start = keys.findIndex((key) => isSame(key, shown[0]));
    const expected = keys.slice(Math.max(0, start), Math.max(0, start) + shown.length);
    const found = isSame(shown, expected) ? [] : [`shows the rows ${textOf(shown)} instead of ${textOf(expected)}`];
    const isSelected = isSelectedIn(element, keys);
    const canSelectRows = /"row":"(single|multiple)"|^"(single|multiple)"/.test(textOf(read(element, 'selectionMode')));
    const wrong = rows.filter((row) => row.element.classList.contains('kx-selected') !== isSelected(row.key));
    if (canSelectRows && wrong.length > 0)
      found.push(`marks other rows than the selected ones: ${textOf(wrong.map(({ key }) => key))}`);
    const current = read(element, 'currentItem') ?? read(element, 'currentRow') ?? read(element, 'currentCell');
    const currentKey =
      'getContextByNode' in element
        ? (read(current, 'rowKey') ?? read(current, 'keys', 'row') ?? read(current, 'key') ?? current)
        : keyAt(element, document.activeElement ?? element);
    const stale = findStaleRows(element, rows, data);
    if (stale.length > 0) found.push(`shows old values in the rows ${textOf(keysOf(stale))}`);
    if (chosen?.element === element && !read(element, 'disabled')) {
      const { keys: possible, selection } = chosen;
      const areLeft = possible.every((each) => keys.some((key) => isSame(key, each)));
      // Deselecting a cell doesn't have to make it the current one.
      const isFree = selection?.keepsOthers === true && element.localName === 'kx-data-grid';
      if (areLeft && !isFree && !possible.some((key) => isSame(key, currentKey)))
        found.push(`has the current row ${textOf(currentKey)}, but the user has chosen ${textOf(possible)}`);
      const others = canSelectRows ? findWronglySelected(rows, isSelected) : [];
      if (others.length > 0)
        found.push(`has selected or deselected other rows than ${textOf(possible)}: ${textOf(keysOf(others))}`);
    }
    found.push(...checkScrollPosition(element, rows));
    return found.map((text) => `${nameOf(element)} ${text}`);
  };

  /** Returns the part of a text that a field doesn't change when it formats the text. */
  const essenceOf = (text: string, field: Element) =>
    field.closest('kx-input-number, kx-input-date, kx-input-date-time, kx-input-time, kx-paging-control')
      ? text.replace(/\D/g, '')
      : text.trim();

  const isKept = (text: string, shownText: string, field: Element) => {
    const [typed, shown] = [essenceOf(text, field), essenceOf(shownText, field)];
    // Date fields accept a date with other text around it, and then show only the date.
    const isDate = field.closest('kx-input-date, kx-input-date-time') !== null;
    return typed === shown || (isDate && shown !== '' && typed.includes(shown));
  };

  const checkTypedTexts = async (): Promise<readonly string[]> => {
    const left = [...typedTexts].filter(([input]) => input !== document.activeElement);
    for (const [input] of left) typedTexts.delete(input);
    const found = left.map(async ([input, { text, row, field, sample }]) => {
      if (sample?.isConnected === false) return [];
      const shown = input.isConnected ? input : field?.isConnected && field.querySelector('input, textarea');
      if (shown && isKept(text, String(read(shown, 'value')), field ?? input)) return [];
      // The row may have been removed from the data.
      const data = row && (await findData(row.element));
      const isRemoved = data !== undefined && !data.some(({ key }) => isSame(key, row?.key));
      return isRemoved ? [] : [`"${text}" is lost without an event in ${nameOf(input)}`];
    });
    return (await Promise.all(found)).flat();
  };

  /** Returns the row of the data that belongs to a select's value. Undefined if reading it would take too long. */
  const findChosenRow = async (element: HTMLElement, value: unknown): Promise<unknown> => {
    const data = Object(read(element, 'data'));
    if (read(call(data, 'getCapability', 'fetchFirst'), 'iterationSpeed') !== 'immediate') return undefined;
    const { results } = await data.fetchByKeys({ keys: new Set([value]) });
    return results.get(value);
  };

  /** Returns the text that belongs to the value of a field. Undefined if the model doesn't know it. */
  const findExpectedText = async (element: HTMLElement): Promise<unknown> => {
    const value = read(element, 'value') ?? null;
    if (value === null) return '';
    if (!('valueItem' in element) && !('valueOption' in element)) return read(element, 'converter') ? undefined : value;
    const option = read(element, 'valueOption');
    if (option) return isSame(read(option, 'value'), value) ? read(option, 'label') : undefined;
    return read(await findChosenRow(element, value), 'data', String(read(element, 'itemText') ?? 'label'));
  };

  /** Compares the text of a field with its value. A field in use contains what the user is typing or searching for. */
  const checkField = async (element: HTMLElement): Promise<readonly string[]> => {
    const input = element.querySelector<HTMLInputElement | HTMLTextAreaElement>('input, textarea');
    const isInUse = element.contains(document.activeElement) || input?.ariaExpanded === 'true';
    if (!input || isInUse || read(element, 'valid') === 'invalidShown') return [];
    const text = input.value;
    const expected = await findExpectedText(element);
    const isWrong = /string|number/.test(typeof expected) && text !== String(expected);
    return isWrong
      ? [`${nameOf(element)} "${read(element, 'labelHint')}" shows "${text}" instead of "${expected}"`]
      : [];
  };

  const waitUntilIdle = async () => {
    await window.kx.Context.getPageContext()
      .getBusyContext()
      .whenReady(5000)
      .catch(() => {});
    const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== Infinity);
    await Promise.allSettled(ending.map(({ finished }) => finished));
    // After a swipe, a list scrolls on for a while. On a busy machine, it can pause in between.
    do {
      await new Promise((resolve) => setTimeout(resolve, 50));
      await new Promise(requestAnimationFrame);
      // Elements that were removed or hidden never report the end of their scrolling.
    } while (scrolling.size > 0 && performance.now() - lastScroll < 1000);
    scrolling.clear();
  };

  window.findWrongResults = async () => {
    const all = [...document.querySelectorAll<HTMLElement>(`#stage :is(${collections})`)];
    const fields = [...document.querySelectorAll<HTMLElement>(`#stage :is(${fieldTags})`)];
    const check = async () => (await Promise.all(all.map(checkCollection))).flat();
    // A row that the user has just released can still show old values for 100 ms.
    await new Promise((resolve) => setTimeout(resolve, 150));
    await waitUntilIdle();
    const found = await check();
    for (let count = 0; count < 3; count++) {
      const findJumps = all.map(watchPosition);
      document.dispatchEvent(new Event('workbench-change'));
      await waitUntilIdle();
      found.push(...findJumps.flatMap((find) => find()));
    }
    found.push(...(await check()), ...(await checkTypedTexts()));
    return [...found, ...(await Promise.all(fields.map(checkField))).flat()];
  };
}
