export { AspectRatio, ratios } from './aspectRatio.tsx';
export { Center, Flex, type FlexProps } from './flex.tsx';
export { Grid } from './grid.tsx';
export { HiddenAccessible } from './hiddenAccessible.tsx';
export { LiveRegion } from './liveRegion.tsx';
export { Text, textSizes, textVariants, textWeights } from './text.tsx';
export { elementTypes, View } from './view.tsx';
