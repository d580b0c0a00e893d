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

/** A card, which is drawn again only when something about it is new. */
class Card extends Component<CardProps> {
  override shouldComponentUpdate({ data, template }: CardProps): boolean {
    return data !== this.props.data || template !== this.props.template;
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

/** All cards of a layout. While it is only scrolled, they cost nothing. */
export class Cards extends Component<CardsProps> {
  /** The renderer knows cards by texts and numbers, while keys may be lists or records. */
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
