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
    'kx-tree-view': '.kx-treeview-item:not(.kx-listview-item-remove)',
    'kx-stream-list': '.kx-stream-list-item, .kx-stream-list-group',
    'kx-waterfall-layout': '.kx-waterfalllayout-item',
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
  const keyAt = (element: HTMLElement, node: Element): unknown => {
    if ('getContextByNode' in element) {
      const context = call(element, 'getContextByNode', node);
      return read(context, 'key') ?? read(context, 'keys', 'row');
    }
    // These lists don't tell the key of a row, so the templates in the workbench write it into the row.
    const row = node.closest(rowSelectors[element.localName] ?? '');
    return row?.querySelector<HTMLElement>('[data-row-key]')?.dataset.rowKey;
  };
  const nameOf = ({ localName, ariaLabel, id }: Element) => `${localName} "${ariaLabel ?? id}"`;

  const notRows = 'input, button, a, select, textarea, thead, tfoot, kx-selector, .kx-treeview-disclosure-icon';
  let press: (Row & { readonly event: PointerEvent }) | undefined;
  /** The last row that the user has clicked or tapped, and its collection. */
  let chosen: Row | undefined;
  let lastScroll = Number.NEGATIVE_INFINITY;
  const typedTexts = new Map<HTMLInputElement, string>();

  const forget = () => {
    press = undefined;
    chosen = undefined;
  };
  const handlePress = (event: PointerEvent) => {
    forget();
    const { target, button, shiftKey, ctrlKey, metaKey } = event;
    // A tap on a list that is still moving only stops it.
    if (event.timeStamp - lastScroll < 200) return;
    if (!(target instanceof Element) || button !== 0 || shiftKey || ctrlKey || metaKey) return;
    const element = target.closest<HTMLElement>(collections);
    if (!element || target.closest(notRows)) return;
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
  const handleScroll = ({ timeStamp }: Event) => {
    lastScroll = timeStamp;
  };
  window.addEventListener('scroll', handleScroll, { capture: true, passive: true });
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

  /** Returns the keys of all rows in the displayed order. Undefined if that would take the provider too long. */
  const findKeys = async (element: HTMLElement): Promise<readonly unknown[] | undefined> => {
    const data = Object(read(element, 'data'));
    const speed = read(call(data, 'getCapability', 'fetchFirst'), 'iterationSpeed');
    const order = findOrder(element);
    if (speed !== 'immediate' || !order || 'getPage' in data) return undefined;
    const parameters = { size: -1, ...(order.length > 0 && { sortCriteria: order }) };
    const expanded = read(element, 'expanded');
    const readLevel = async (provider: typeof data): Promise<readonly unknown[]> => {
      const { value } = await provider.fetchFirst(parameters)[Symbol.asyncIterator]().next();
      const groups = value.metadata.map(async ({ key }: { readonly key: unknown }) => {
        const children = call(expanded, 'has', key) === true ? call(data, 'getChildDataProvider', key) : null;
        return [key, ...(children ? await readLevel(children) : [])];
      });
      return (await Promise.all(groups)).flat();
    };
    // Some samples never load, or fail on purpose.
    const timeout = new Promise<undefined>((resolve) => setTimeout(resolve, 2000));
    return Promise.race([readLevel(data).catch(() => undefined), timeout]);
  };

  const findRows = (element: HTMLElement): readonly Row[] =>
    [...element.querySelectorAll<HTMLElement>(rowSelectors[element.localName] ?? '')]
      .map((row) => ({ element: row, key: keyAt(element, row), top: row.getBoundingClientRect().top }))
      .filter((row) => row.key !== undefined && row.element.checkVisibility())
      // Cards are next to each other, but their elements are in the order of the data.
      .sort((one, other) => (element.localName === 'kx-waterfall-layout' ? 0 : one.top - other.top));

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
   * Remembers the visible rows. The returned function describes the jump if all of them have moved. A single change of
   * the data can move them by one row, if it happens at the top.
   */
  const watchPosition = (element: HTMLElement): (() => readonly string[]) => {
    const rows = findRows(element);
    const scroller = findScroller(rows[0]?.element);
    // At the very top, new rows may push the others down.
    if (!scroller || !element.contains(scroller) || scroller.scrollTop < 1) return () => [];
    const placesOf = (all: readonly Row[]) => {
      const { top, bottom } = scroller.getBoundingClientRect();
      return (
        all
          .map(({ element: row, key }) => ({ key, ...row.getBoundingClientRect().toJSON() }))
          // The browser holds the first row, even if only its border is visible.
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

  const checkCollection = async (element: HTMLElement): Promise<readonly string[]> => {
    // Such a tree doesn't support changes of single rows.
    const isFixed = read(element, 'selectionMode') === 'leafOnly';
    const keys = isFixed ? undefined : await findKeys(element);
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
    const currentKey =
      'getContextByNode' in element
        ? (read(current, 'rowKey') ?? read(current, 'keys', 'row') ?? read(current, 'key') ?? current)
        : keyAt(element, document.activeElement ?? element);
    const wasChosen = chosen?.element === element && keys.some((key) => isSame(key, chosen?.key));
    if (wasChosen && !read(element, 'disabled') && !isSame(currentKey, chosen?.key))
      found.push(`has the current row ${textOf(currentKey)}, but the user has chosen ${textOf(chosen?.key)}`);
    found.push(...checkScrollPosition(element, rows));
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

  const waitUntilIdle = async () => {
    await window.kx.Context.getPageContext()
      .getBusyContext()
      .whenReady(5000)
      .catch(() => {});
    const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations !== Infinity);
    await Promise.allSettled(ending.map(({ finished }) => finished));
    // After a swipe, a list scrolls on for a while. Positions are reported in the next frame.
    const readPositions = () => [...document.querySelectorAll('#stage *')].map(({ scrollTop }) => scrollTop).join();
    let positions: string;
    do {
      positions = readPositions();
      await new Promise((resolve) => setTimeout(resolve, 50));
    } while (positions !== readPositions());
  };

  window.findWrongResults = async () => {
    const all = [...document.querySelectorAll<HTMLElement>(`#stage :is(${collections})`)];
    const selects = [...document.querySelectorAll<HTMLElement>('#stage kx-select-single')];
    const check = async () => (await Promise.all(all.map(checkCollection))).flat();
    await waitUntilIdle();
    const found = await check();
    for (let count = 0; count < 3; count++) {
      const findJumps = all.map(watchPosition);
      document.dispatchEvent(new Event('workbench-change'));
      await waitUntilIdle();
      found.push(...findJumps.flatMap((find) => find()));
    }
    return [...found, ...(await check()), ...checkTypedTexts(), ...selects.flatMap(checkSelect)];
  };
}
