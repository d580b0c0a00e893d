/*
 * Maps the code of a card style to its look: CSS classes, dark background, line limits and one
 * kind of additional content. `CardFace` looks the style up once and hands it to each `CardLine`,
 * which takes its line limit from here or else from its place. A code that isn't in the table gets
 * a style without classes or extras.
 */
import type { SlotName } from '../../../layout/layoutTemplate.ts';

/** Number of lines after which a text is truncated. */
export type LineCount = 1 | 2 | 3 | 4;

export interface CardStyle {
  readonly classes: string;
  readonly isDark?: true;
  /** Only places that differ from the default. */
  readonly lines?: Readonly<Partial<Record<SlotName, LineCount>>>;
  /** Content that the style adds to the item's fields. */
  readonly extra?: 'gauge' | 'task' | 'plus' | 'link' | 'report' | 'proposal' | 'suggestion' | 'account';
  /** Additional look of child cards. */
  readonly asChild?: { readonly classes: string; readonly isDark: true };
}

/**
 * Swaps the default limits: the primary text gets 1 line instead of 2, and the secondary 2 instead
 * of 1.
 */
const activityLines = { primaryItem: 1, secondaryItem: 2 } as const;
/**
 * Shared by a style that is always dark and one that is dark only for child cards. Both set
 * `isDark` too, since the class alone doesn't change the icons.
 */
const texture = 'background-dark-texture-3';

/**
 * The value type includes undefined so that a lookup has to handle unknown codes.
 */
const cardStyles: Readonly<Record<string, CardStyle | undefined>> = {
  mstyle100: { classes: 'widget-card', extra: 'gauge' },
  mstyle101: { classes: 'avatar-card', asChild: { classes: texture, isDark: true } },
  mstyle105: { classes: 'attachment-card', isDark: true, lines: { tertiaryItem: 2 } },
  mstyle107: { classes: 'info-action-card', lines: { footerItem: 2 } },
  mstyle108: { classes: 'address-card' },
  mstyle110: { classes: 'task-card', lines: activityLines, extra: 'task' },
  mstyle111: { classes: 'border-card' },
  mstyle112: { classes: `image-card ${texture}`, isDark: true },
  mstyle114: { classes: 'note-card' },
  mstyle119: { classes: 'appointment-card', lines: activityLines },
  mstyle120: { classes: 'appointment-grey-card', lines: activityLines },
  mstyle123: { classes: 'info-action-2footer-card', extra: 'plus' },
  mstyle124: { classes: 'lumafact-card', lines: { secondaryItem: 4 }, extra: 'link' },
  mstyle125: { classes: 'messages-card' },
  mstyle127: { classes: 'sr-card' },
  mstyle129: { classes: 'milestone-card', lines: { secondaryItem: 2 } },
  mstyle131: { classes: 'interaction-card' },
  mstyle132: { classes: 'bi-report-card', lines: { secondaryItem: 2 }, extra: 'report' },
  mstyle133: { classes: 'proposal-card', extra: 'proposal' },
  mstyle134: { classes: 'quotes-card' },
  mstyle136: { classes: 'suggestion-card', lines: { secondaryItem: 3 }, extra: 'suggestion' },
  mstyle137: { classes: 'homelist-lumafact-card', lines: { secondaryItem: 4 }, extra: 'account' },
};

/** Cards of an unknown style still show their fields. */
export const findCardStyle = (code: string | undefined): CardStyle => cardStyles[code ?? ''] ?? { classes: '' };
