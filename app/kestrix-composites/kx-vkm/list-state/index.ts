import { Composite } from 'kxs/kxcomposite';
import { boolean, type ElementOf, element, object, oneOf, type PropertiesOf, string } from 'kxs/kxelement';
import type { ErrorInfoType } from '../error-info/index.ts';
import view from './view.html?raw';
import { ListStateViewModel, type PanelText } from './viewModel.ts';
import '../error-info/index.ts';
import './styles.css';

/** The panel that stands in the place of the cards. Its texts are keys; without them, the type's own texts show. */
export interface MissingPanel {
  readonly type: ErrorInfoType;
  readonly title?: PanelText;
  readonly message?: PanelText;
  readonly canRetry?: true;
}

/**
 * Stands below the cards of a list and shows what is not there: skeletons while they load, why the rest is missing, or a
 * panel in place of them all.
 */
export const listState = element(
  'kx-vkm-list-state',
  {
    /** There is no card yet. */
    loading: boolean.or(false),
    /** Why the last card is not the end of the list. */
    rest: oneOf('', 'waiting', 'failed', 'unknown').or(''),
    missing: object<MissingPanel>(),
    /** What the records are called in the middle of a sentence, or what else the panel's texts name. */
    subject: string.or(''),
  },
  { events: ['tryAgain'] },
);

export type ListStateProperties = PropertiesOf<typeof listState>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-list-state': ElementOf<typeof listState>;
  }
}

Composite.register(listState.tag, { view, viewModel: ListStateViewModel, metadata: listState.metadata });
