import { Component, type ComponentChildren } from 'preact';
import type { ItemMetadata } from '../../providers/contract.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { RowsAndMetadata } from '../vcollection/renderedData.ts';

export type CardTemplate = (context: {
  readonly data: unknown;
  readonly key: unknown;
  readonly metadata: unknown;
}) => ComponentChildren;

const cell = { role: 'gridcell' as const };

interface CardProps {
  readonly data: unknown;
  readonly metadata: ItemMetadata;
  readonly template: CardTemplate | undefined;
}

/** A card. It's redrawn only if something about it may have changed. */
class Card extends Component<CardProps> {
  override shouldComponentUpdate({ data, metadata, template }: CardProps): boolean {
    const { props } = this;
    // After a refresh, cards that were changed in place have new metadata.
    return data !== props.data || metadata !== props.metadata || template !== props.template;
  }

  override render({ data, metadata, template }: CardProps) {
    return (
      <div class="kx-waterfalllayout-item" {...cell}>
        {template?.({ data, key: metadata.key, metadata })}
      </div>
    );
  }
}

interface CardsProps {
  readonly rows: RowsAndMetadata;
  readonly template: CardTemplate | undefined;
}

/** All cards of a layout. Scrolling doesn't render them again. */
export class Cards extends Component<CardsProps> {
  /** The renderer needs strings or numbers as keys, but the keys of cards can be arrays or objects. */
  readonly #ids = new KeyMap<unknown, number>();

  override shouldComponentUpdate({ rows, template }: CardsProps): boolean {
    return rows !== this.props.rows || template !== this.props.template;
  }

  override render({ rows, template }: CardsProps) {
    return rows.metadata.map((metadata, index) => {
      const id = this.#ids.get(metadata.key) ?? this.#ids.size;
      this.#ids.set(metadata.key, id);
      return <Card key={id} data={rows.data[index]} metadata={metadata} template={template} />;
    });
  }
}
