import { Composite } from 'kxs/kxcomposite';
import { boolean, type ElementOf, element, object, oneOf, type PropertiesOf, string } from 'kxs/kxelement';
import type { ErrorInfoType } from '../error-info/index.ts';
import view from './view.html?raw';
import { ListStateViewModel, type PanelText } from './viewModel.ts';
import '../error-info/index.ts';
import './styles.css';

/** Panel that replaces the cards. Its texts are translation keys. By default, it shows the texts of its type. */
export interface MissingPanel {
  readonly type: ErrorInfoType;
  readonly title?: PanelText;
  readonly message?: PanelText;
  readonly canRetry?: true;
}

/**
 * Shown below the cards of a list. Shows skeletons while cards load, explains why the rest is missing, or shows a panel
 * if there are no cards.
 */
export const listState = element(
  'kx-vkm-list-state',
  {
    /** True if there are no cards yet. */
    loading: boolean.or(false),
    /** State of the records after the last card: loading, or missing for a reason. Empty if the list is complete. */
    rest: oneOf('', 'waiting', 'failed', 'unknown', 'unsure').or(''),
    /** Panel that replaces the cards if there are none. */
    missing: object<MissingPanel>(),
    /** Text for the placeholder in the panel's texts, usually the name of the records. */
    subject: string.or(''),
    /** True if the user can see the records on this phone instead of the missing ones. */
    canShowStored: boolean.or(false),
  },
  { events: ['tryAgain', 'showStored'] },
);

export type ListStateProperties = PropertiesOf<typeof listState>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-list-state': ElementOf<typeof listState>;
  }
}

Composite.register(listState.tag, { view, viewModel: ListStateViewModel, metadata: listState.metadata });
