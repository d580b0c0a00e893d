import { Component, createRef } from 'preact';
import type { ItemMetadata } from '../../providers/contract.ts';
import type { UnsavedInput } from '../common/unsavedInput.ts';

export interface KeptRowProps {
  readonly data: unknown;
  readonly metadata: ItemMetadata;
  readonly unsavedInput: UnsavedInput;
}

/** A row that gets back what the user has typed in it after it wasn't on the page for some time. */
export abstract class KeptRow<Props extends KeptRowProps> extends Component<Props> {
  protected readonly element = createRef<HTMLDivElement>();

  override componentDidMount(): void {
    const { current } = this.element;
    if (current) this.props.unsavedInput.restore(this.#row, current);
  }

  override componentWillUnmount(): void {
    const { current } = this.element;
    if (current) this.props.unsavedInput.hold(this.#row, current);
  }

  get #row() {
    const { data, metadata } = this.props;
    return { key: metadata.key, data };
  }
}
