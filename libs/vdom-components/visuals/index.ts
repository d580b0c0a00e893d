export { Badge, badgeVariants } from './badge.tsx';
export { Chip, type ChipProps } from './chip.tsx';
export { ClearIcon } from './clearIcon.tsx';
export { HighlightText } from './highlightText.tsx';
export { Label, type LabelVariant } from './label.tsx';
export { LabelValueLayout } from './labelValueLayout.tsx';
export { Link } from './link.tsx';
export { Skeleton } from './skeleton.tsx';
