import { Composite } from 'kxs/kxcomposite';
import { type ElementOf, element, object, type PropertiesOf } from 'kxs/kxelement';
import type { SlimHeaderProps } from '../slim-header/index.ts';
import view from './view.html?raw';
import { FormFooterViewModel } from './viewModel.ts';
import '../slim-header/styles.css';

/**
 * Footer with the Save button of a form. It belongs at the end of the page, so that keyboard users reach it after the
 * fields. Children are shown beside the button.
 */
export const formFooter = element(
  'kx-vkm-form-footer',
  {
    /** The same object as for the header of the page. Its secondary action is the button of this footer. */
    props: object<SlimHeaderProps>(),
  },
  { events: ['secondaryAction'], slots: [''] },
);

export type FormFooterProperties = PropertiesOf<typeof formFooter>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-vkm-form-footer': ElementOf<typeof formFooter>;
  }
}

Composite.register(formFooter.tag, { view, viewModel: FormFooterViewModel, metadata: formFooter.metadata });
