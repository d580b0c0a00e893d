/*
 * Turns the loosely typed props of the header into plain values for display. Both functions unwrap
 * observables while they run, so a computed that calls them follows later changes by the screen.
 */
import { isObservable, unwrap } from 'kxs/kxobservable';
import { say } from '../../../i18n/screenHeader.ts';
import type { SlimHeaderProps } from './props.ts';

export interface Line {
  readonly value: string;
  readonly icon: string;
  readonly labelSingular: string;
}

/** Returns the current title or subtitle, in whichever form the screen passes it. */
export function readLine(line: SlimHeaderProps['title']): Line {
  // A string or an observable is itself the value, so "Contacts" gives that value with an empty
  // icon and singular. Without a line, all three are empty.
  const { value, icon, labelSingular } =
    typeof line === 'string' || isObservable(line) ? { value: line } : (line ?? {});
  return { value: unwrap(value) ?? '', icon: unwrap(icon) ?? '', labelSingular: unwrap(labelSingular) ?? '' };
}

export interface SecondaryControl {
  /** The "leaf" is the leaf-shaped button beside the dock. */
  readonly place: 'none' | 'bar' | 'leaf' | 'footer';
  readonly icon: string;
  readonly iconClasses: string;
  readonly ariaLabel: string;
  readonly isBusy: boolean;
}

/** Returns where the secondary action is currently shown, and its label. */
export function readSecondaryControl({ secondaryAction: action, title }: SlimHeaderProps): SecondaryControl {
  const icon = unwrap(action?.icon) ?? '';
  const label = unwrap(action?.label);
  // `hidden` wins over `rendered`, and a missing `rendered` counts as true.
  const isShown = !unwrap(action?.hidden) && (unwrap(action?.rendered) ?? true);
  const hasMenu = Boolean(unwrap(action?.actions)?.length);
  const control = (place: SecondaryControl['place'], ariaLabel: string): SecondaryControl => ({
    place: isShown ? place : 'none',
    icon: icon || 'overflow_horizontal',
    iconClasses: unwrap(action?.iconClasses) ?? '',
    ariaLabel,
    isBusy: unwrap(action?.busy) ?? false,
  });
  // A label wins over the icon: "plus" with the label "Save" goes to the footer.
  if (label) return control('footer', label);
  const iconLabel = action?.ariaLabel ?? say(`accessibility.${hasMenu ? 'secondaryActionsMenu' : 'secondaryAction'}`);
  // A menu without an icon still gets a button, with the overflow icon. Without both, nothing is
  // shown.
  if (icon !== 'plus') return control(icon || hasMenu ? 'bar' : 'none', iconLabel);
  const { labelSingular, value } = readLine(title);
  const recordName = labelSingular || value;
  return control(
    action?.staysInHeader ? 'bar' : 'leaf',
    recordName ? `${say('labels.create')} ${recordName}` : iconLabel,
  );
}
