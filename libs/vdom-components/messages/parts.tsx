/*
 * Provides the building blocks from which banner and field messages are put together. They keep no
 * state and take a variant, "banner" by default, that selects their style classes and sometimes
 * their markup. Callers pass in translated texts, validated timestamps and the reaction to
 * closing, and can replace how the detail and the close button are drawn.
 */
import type { ComponentChildren, ComponentType } from 'preact';
import type { IconProps } from '../icons/icon.tsx';
import { iconsThemed } from '../icons/themedIcons.tsx';
import { Flex } from '../layout/flex.tsx';
import { classNames } from '../utils/classNames.ts';
import type { Severity } from './severity.ts';
import { formatTimestamp, isValidValueForProp, type MessageVariant } from './values.ts';
import './messages.css';

/**
 * Callers narrow a severity with isSeverityIconNeeded before they ask for an icon, since "none"
 * has no entry in the table below.
 */
type ShownSeverity = Exclude<Severity, 'none'>;

const icons: Readonly<Record<ShownSeverity, ComponentType<IconProps>>> = {
  error: iconsThemed.MessageErrorIcon,
  warning: iconsThemed.MessageWarningIcon,
  confirmation: iconsThemed.MessageConfirmationIcon,
  info: iconsThemed.MessageInfoIcon,
};

/**
 * The variant follows "message" without a hyphen: "inline" and "summary" give
 * "kx-c-messageinline-summary". The style sheet has to use the same spelling.
 */
const partClass = (variant: MessageVariant, part: string) => `kx-c-message${variant}-${part}`;

interface StartIconProps {
  readonly severity: ShownSeverity;
  readonly variant?: MessageVariant | undefined;
  /** Names of the icons for screen readers. Needed if no text beside them names the severity. */
  readonly translations?: Readonly<Partial<Record<ShownSeverity, string>>> | undefined;
}

export function MessageStartIcon({ severity, variant = 'banner', translations }: StartIconProps) {
  const SeverityIcon = icons[severity];
  // Without translations the label is undefined, as it is for messages below a field.
  const icon = <SeverityIcon accessibleLabel={translations?.[severity]} />;
  return (
    <div role="presentation" class={classNames(['kx-message-start-icon', partClass(variant, 'start-icon')])}>
      {variant === 'banner' ? (
        <Flex align="center" height="100%">
          {icon}
        </Flex>
      ) : (
        icon
      )}
    </div>
  );
}

interface SummaryProps {
  readonly text?: string | undefined;
  readonly variant?: MessageVariant | undefined;
}

/**
 * In a banner, the summary is a heading. Below a field it isn't, since that would disturb users who navigate by
 * headings.
 */
export function MessageSummary({ text, variant = 'banner' }: SummaryProps) {
  const role = variant === 'banner' ? { role: 'heading' as const, 'aria-level': 2 } : {};
  return (
    <div {...role} class={classNames(['kx-message-summary', partClass(variant, 'summary')])}>
      {text}
    </div>
  );
}

interface Item {
  readonly data: { readonly detail?: unknown };
}

interface DetailProps<Message extends Item> {
  readonly item: Message;
  readonly renderer?: ((item: Message) => ComponentChildren) | undefined;
  readonly variant?: MessageVariant | undefined;
}

/**
 * Text that is empty or blank, and values that aren't strings, count as no detail.
 */
const showText = ({ data: { detail } }: Item): ComponentChildren =>
  isValidValueForProp(detail) ? String(detail) : undefined;

export function MessageDetail<Message extends Item>(props: DetailProps<Message>) {
  const { item, renderer = showText, variant = 'banner' } = props;
  const content = renderer(item);
  // The wrapper is left out for any falsy content, so a renderer that returns 0 or an empty string
  // shows nothing.
  return content ? <div class={classNames(['kx-message-detail', partClass(variant, 'detail')])}>{content}</div> : null;
}

interface TimestampProps {
  /**
   * Has to pass isValidValueForProp as a timestamp first. For text that can't be parsed as a date,
   * formatTimestamp throws while rendering.
   */
  readonly value: string;
  readonly variant?: MessageVariant | undefined;
}

export const MessageTimestamp = ({ value, variant = 'banner' }: TimestampProps) => (
  <div class={partClass(variant, 'timestamp')}>{formatTimestamp(value)}</div>
);

interface CloseButtonProps {
  readonly onAction?: (() => void) | undefined;
  /**
   * Replaces the built-in button but stays inside the styled wrapper. The renderer has to attach
   * onAction to its own control, or clicks do nothing.
   */
  readonly buttonRenderer?:
    | ((title: string, onAction: (() => void) | undefined, variant: MessageVariant) => ComponentChildren)
    | undefined;
  /**
   * Serves as both the tooltip and the accessible name, because the visible "X" says little to
   * screen readers. The default is English, so translated pages have to pass their own text.
   */
  readonly title?: string | undefined;
  readonly variant?: MessageVariant | undefined;
}

export function MessageCloseButton({
  onAction,
  buttonRenderer,
  title = 'Close',
  variant = 'banner',
}: CloseButtonProps) {
  return (
    <div class={partClass(variant, 'close-icon')}>
      {buttonRenderer ? (
        buttonRenderer(title, onAction, variant)
      ) : (
        <button type="button" class="kx-message-close" aria-label={title} title={title} onClick={onAction}>
          X
        </button>
      )}
    </div>
  );
}
