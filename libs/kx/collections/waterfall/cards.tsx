import { Component, type ComponentChildren } from 'preact';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { UnsavedInput } from '../common/unsavedInput.ts';
import { KeptRow, type KeptRowProps } from '../vcollection/keptRow.ts';
import type { RowsAndMetadata } from '../vcollection/renderedData.ts';

export type CardTemplate = (context: {
  readonly data: unknown;
  readonly key: unknown;
  readonly metadata: unknown;
}) => ComponentChildren;

const cell = { role: 'gridcell' as const };

interface CardProps extends KeptRowProps {
  readonly template: CardTemplate | undefined;
}

/** A card. It's redrawn only if something about it may have changed. */
class Card extends KeptRow<CardProps> {
  override shouldComponentUpdate({ data, metadata, template }: CardProps): boolean {
    const { props } = this;
    // After a refresh, cards that were changed in place have new metadata.
    return data !== props.data || metadata !== props.metadata || template !== props.template;
  }

  override render({ data, metadata, template }: CardProps) {
    return (
      <div ref={this.element} class="kx-waterfalllayout-item" {...cell}>
        {template?.({ data, key: metadata.key, metadata })}
      </div>
    );
  }
}

interface CardsProps {
  readonly rows: RowsAndMetadata;
  readonly unsavedInput: UnsavedInput;
  readonly template: CardTemplate | undefined;
}

/** All cards of a layout. Scrolling doesn't render them again. */
export class Cards extends Component<CardsProps> {
  /** The renderer needs strings or numbers as keys, but the keys of cards can be arrays or objects. */
  readonly #ids = new KeyMap<unknown, number>();

  override shouldComponentUpdate({ rows, template }: CardsProps): boolean {
    return rows !== this.props.rows || template !== this.props.template;
  }

  override render({ rows, template, unsavedInput }: CardsProps) {
    return rows.metadata.map((metadata, index) => {
      const id = this.#ids.get(metadata.key) ?? this.#ids.size;
      this.#ids.set(metadata.key, id);
      const row = { data: rows.data[index], metadata, unsavedInput };
      return <Card key={id} {...row} template={template} />;
    });
  }
}
