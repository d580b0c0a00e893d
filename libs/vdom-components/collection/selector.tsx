import { useTranslationBundle } from '../hooks/environment.ts';
import { componentTextsId } from '../translationBundle/index.ts';
import { classNames } from '../utils/classNames.ts';
import { mergeProps } from '../utils/mergeProps.ts';
import { containsKey, isKeyDefined, noKeys, type SelectedKeys } from './keys.ts';
import { type ChangeNotice, useSelection } from './useSelection.ts';
import './selector.css';

interface Props<Key> {
  readonly rowKey: Key | undefined;
  readonly selectedKeys: SelectedKeys<Key> | undefined;
  /** Without it, the checkbox only shows whether its row is selected. */
  readonly onChange?: ((notice: ChangeNotice<SelectedKeys<Key>>) => void) | undefined;
  /** Replaces the usual text for screen readers. */
  readonly accessibleLabel?: string | undefined;
}

/** Checkbox that selects a row in addition to others. */
export function Selector<Key>({ rowKey, selectedKeys = noKeys, onChange, accessibleLabel }: Props<Key>) {
  const texts = useTranslationBundle(componentTextsId);
  const { selectionProps } = useSelection<Key>({
    keyFromEvent: () => rowKey,
    selectedKeys,
    mode: 'multiple',
    behavior: 'toggle',
    onChange,
  });
  const isChecked = isKeyDefined(rowKey) && containsKey<Key>(selectedKeys, rowKey);
  // The row would also handle the click, and undo the change.
  const stopClicks = { onClick: (event: MouseEvent) => event.stopPropagation() };
  return (
    <div class="kx-row-selector" {...mergeProps(selectionProps, stopClicks)}>
      <div class="kx-row-selector-box">
        {/* biome-ignore lint/a11y/useSemanticElements: a real one would take part in forms, and keep its own state */}
        {/* biome-ignore lint/a11y/useFocusableInteractive: the row or its list has the focus */}
        <div
          class={classNames(['kx-row-selector-mark', isChecked && 'kx-selected'])}
          role="checkbox"
          aria-checked={isChecked}
          aria-label={accessibleLabel || (isChecked ? texts.selector_selected() : texts.selector_unselected())}
        />
      </div>
    </div>
  );
}
