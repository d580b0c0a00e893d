import { Component, type ComponentChildren } from 'preact';
import { classNames } from '../../utils/classNames.ts';
import { containsKey, type SelectedKeys } from '../keys.ts';
import type { SelectionRules } from '../selection.ts';
import { Selector } from '../selector.tsx';
import type { ChangeNotice } from '../useSelection.ts';
import { PLACEHOLDER_STYLE_CLASS } from '../virtualized/virtualizedCollection.tsx';
import type { ListItem } from './listData.ts';

export interface ListRowProps<Data, Key> {
  readonly id: string;
  readonly index: number;
  /** Number of all rows, or -1 if unknown. */
  readonly size: number;
  /** Undefined while the row is loading. */
  readonly item: ListItem<Data, Key> | undefined;
  readonly mode: SelectionRules['mode'];
  readonly selectedKeys: SelectedKeys<Key>;
  readonly onSelectionChange: ((notice: ChangeNotice<SelectedKeys<Key>>) => void) | undefined;
  readonly isCurrent: boolean;
  readonly hasFocusRing: boolean;
  readonly draw: (item: ListItem<Data, Key>) => ComponentChildren;
}

/** A row of a list. Renders again only if one of its properties has changed. */
export class ListRow<Data, Key> extends Component<ListRowProps<Data, Key>> {
  override shouldComponentUpdate(next: ListRowProps<Data, Key>): boolean {
    const { item, ...before } = this.props;
    const { item: nextItem, ...after } = next;
    // Providers may wrap the same row in a new object for each response.
    const isSameItem = item?.data === nextItem?.data && item?.metadata.key === nextItem?.metadata.key;
    const previousProps: Readonly<Record<string, unknown>> = before;
    return !isSameItem || Object.entries(after).some(([name, value]) => previousProps[name] !== value);
  }

  override render() {
    const { id, index, size, item, mode, selectedKeys, onSelectionChange, isCurrent, hasFocusRing, draw } = this.props;
    if (!item) return <div class={`kx-list-row ${PLACEHOLDER_STYLE_CLASS}`} role="presentation" />;
    const { key } = item.metadata;
    const isSelected = containsKey(selectedKeys, key);
    const classes = [
      'kx-list-row',
      isSelected && 'kx-selected',
      isCurrent && 'kx-current',
      isCurrent && hasFocusRing && 'kx-focus-highlight',
    ];
    return (
      // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus, and names its current row
      <div
        id={id}
        class={classNames(classes)}
        role="option"
        aria-selected={isSelected}
        aria-posinset={index + 1}
        aria-setsize={size}
        data-index={index}
      >
        {mode === 'multiple' && (
          // Hidden from screen readers, since the row itself says whether it's selected.
          <div aria-hidden="true">
            <Selector rowKey={key} selectedKeys={selectedKeys} onChange={onSelectionChange} />
          </div>
        )}
        <div class="kx-list-row-content">{draw(item)}</div>
      </div>
    );
  }
}
