import { Component, type ComponentChildren } from 'preact';
import type { ItemMetadata } from '../../providers/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { isTreeMetadata, type RowsAndMetadata } from '../vcollection/renderedData.ts';
import { Skeletons } from './skeletons.tsx';

export type RowTemplate = (context: {
  readonly data: unknown;
  readonly key: unknown;
  readonly metadata: unknown;
}) => ComponentChildren;

interface RowProps {
  readonly data: unknown;
  readonly metadata: ItemMetadata;
  readonly template: RowTemplate | undefined;
  /** Only of groups. */
  readonly isExpanded: boolean | undefined;
}

/** A row, which is drawn again only when something about it is new. */
class Row extends Component<RowProps> {
  override shouldComponentUpdate({ data, metadata, template, isExpanded }: RowProps): boolean {
    const { props } = this;
    return (
      data !== props.data ||
      template !== props.template ||
      isExpanded !== props.isExpanded ||
      isMoved(metadata, props.metadata)
    );
  }

  override render({ data, metadata, template, isExpanded }: RowProps) {
    const isGroup = isExpanded !== undefined;
    const state = isTreeMetadata(metadata)
      ? { role: 'treeitem' as const, 'aria-level': metadata.treeDepth + 1, 'aria-expanded': isExpanded }
      : { role: 'listitem' as const };
    return (
      <div class={isGroup ? 'kx-stream-list-group' : 'kx-stream-list-item'} {...state}>
        <div class="kx-stream-list-content">{template?.({ data, key: metadata.key, metadata })}</div>
        {isGroup && <span class="kx-stream-list-fold" aria-hidden="true" />}
      </div>
    );
  }
}

function isMoved(metadata: ItemMetadata, before: ItemMetadata): boolean {
  return metadata.treeDepth !== before.treeDepth || metadata.parentKey !== before.parentKey;
}

interface RowsProps {
  readonly rows: RowsAndMetadata;
  /** So many of them are drawn. */
  readonly count: number;
  readonly itemTemplate: RowTemplate | undefined;
  readonly groupTemplate: RowTemplate | undefined;
  readonly isExpanded: (key: unknown) => boolean;
  /** Whether the rows below an expanded one are there. */
  readonly isOpen: (key: unknown) => boolean;
  /** New whenever one of these two may say something else. */
  readonly expanded: unknown;
}

/** All rows of a stream list. While it is only scrolled, they cost nothing. */
export class Rows extends Component<RowsProps> {
  /** The renderer knows rows by texts and numbers, while keys may be lists or records. */
  readonly #ids = new KeyMap<unknown, number>();

  override shouldComponentUpdate({ rows, count, expanded, itemTemplate, groupTemplate }: RowsProps): boolean {
    const { props } = this;
    return (
      rows !== props.rows ||
      count !== props.count ||
      expanded !== props.expanded ||
      itemTemplate !== props.itemTemplate ||
      groupTemplate !== props.groupTemplate
    );
  }

  override render({ rows, count, itemTemplate, groupTemplate = itemTemplate, isExpanded, isOpen }: RowsProps) {
    return rows.metadata.slice(0, count).flatMap((metadata, index) => {
      const { key } = metadata;
      const isGroup = isTreeMetadata(metadata) && !metadata.isLeaf;
      const id = this.#idOf(key);
      const row = (
        <Row
          key={id}
          data={rows.data[index]}
          metadata={metadata}
          template={isGroup ? groupTemplate : itemTemplate}
          isExpanded={isGroup ? isExpanded(key) : undefined}
        />
      );
      return isGroup && isExpanded(key) && !isOpen(key) ? [row, <Skeletons key={`below ${id}`} />] : row;
    });
  }

  #idOf(key: unknown): number {
    const id = this.#ids.get(key) ?? this.#ids.size;
    this.#ids.set(key, id);
    return id;
  }
}
