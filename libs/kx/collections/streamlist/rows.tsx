import { Component, type ComponentChildren } from 'preact';
import { isTypingIn, whenLeft } from '../../kernel/dom/isFormFieldTarget.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { UnsavedInput } from '../common/unsavedInput.ts';
import { KeptRow, type KeptRowProps } from '../vcollection/keptRow.ts';
import { isTreeMetadata, type RowsAndMetadata } from '../vcollection/renderedData.ts';
import { Skeletons } from './skeletons.tsx';

export type RowTemplate = (context: {
  readonly data: unknown;
  readonly key: unknown;
  readonly metadata: unknown;
}) => ComponentChildren;

interface RowProps extends KeptRowProps {
  readonly template: RowTemplate | undefined;
  /** Undefined for rows that aren't groups. */
  readonly isExpanded: boolean | undefined;
}

/** A row. It's redrawn only if something about it may have changed. */
class Row extends KeptRow<RowProps> {
  #template: RowTemplate | undefined;

  override shouldComponentUpdate({ data, metadata, template, isExpanded }: RowProps): boolean {
    const { props } = this;
    return (
      data !== props.data ||
      // After a refresh, rows that were changed in place have new metadata.
      metadata !== props.metadata ||
      template !== props.template ||
      isExpanded !== props.isExpanded
    );
  }

  /** A row that gets its first child has another template, but must keep what the user is typing. */
  #chooseTemplate(): RowTemplate | undefined {
    const { template } = this.props;
    const element = this.element.current;
    if (template === this.#template || !element || !isTypingIn(element)) this.#template = template;
    else whenLeft(element, () => this.forceUpdate());
    return this.#template;
  }

  override render({ data, metadata, isExpanded }: RowProps) {
    const template = this.#chooseTemplate();
    const isGroup = isExpanded !== undefined;
    const state = isTreeMetadata(metadata)
      ? { role: 'treeitem' as const, 'aria-level': metadata.treeDepth + 1, 'aria-expanded': isExpanded }
      : { role: 'listitem' as const };
    return (
      <div ref={this.element} class={isGroup ? 'kx-stream-list-group' : 'kx-stream-list-item'} {...state}>
        <div class="kx-stream-list-content">{template?.({ data, key: metadata.key, metadata })}</div>
        {isGroup && <span class="kx-stream-list-fold" aria-hidden="true" />}
      </div>
    );
  }
}

interface RowsProps {
  readonly rows: RowsAndMetadata;
  readonly unsavedInput: UnsavedInput;
  /** Number of rows to draw. */
  readonly count: number;
  readonly itemTemplate: RowTemplate | undefined;
  readonly groupTemplate: RowTemplate | undefined;
  readonly isExpanded: (key: unknown) => boolean;
  /** Whether the children of an expanded row are loaded. */
  readonly isOpen: (key: unknown) => boolean;
  /** Changes whenever the results of `isExpanded` or `isOpen` may change. */
  readonly expanded: unknown;
}

/** All rows of a stream list. Scrolling doesn't render them again. */
export class Rows extends Component<RowsProps> {
  /** The renderer needs strings or numbers as keys, but the keys of rows can be arrays or objects. */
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

  override render(props: RowsProps) {
    const { rows, count, unsavedInput, itemTemplate, groupTemplate = itemTemplate, isExpanded, isOpen } = props;
    return rows.metadata.slice(0, count).flatMap((metadata, index) => {
      const { key } = metadata;
      const isGroup = isTreeMetadata(metadata) && !metadata.isLeaf;
      const id = this.#idOf(key);
      const row = (
        <Row
          key={id}
          data={rows.data[index]}
          metadata={metadata}
          unsavedInput={unsavedInput}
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
