/*
 * Shows boxes whose layout is set by props. `Box` sends its props through `interpolate`, which
 * combines the groups for dimensions, flexbox, alignment and padding, and puts the result on a
 * `div`. The page has a box for each way to distribute the parts, one that follows the width of
 * its container, and the breakpoints of the window.
 */
import { type ComponentChildren, Fragment } from 'preact';
import { useBreakpoints, useContainerBreakpointValues } from '../hooks/index.ts';
import {
  boxAlignmentInterpolations,
  dimensionInterpolations,
  flexboxInterpolations,
  flexitemInterpolations,
  justifies,
  mergeInterpolations,
  paddingInterpolations,
  propsOf,
} from '../interpolations/index.ts';
import { createSample } from './show.tsx';

const interpolate = mergeInterpolations([
  ...Object.values(dimensionInterpolations),
  ...Object.values(flexboxInterpolations),
  ...Object.values(flexitemInterpolations),
  ...Object.values(boxAlignmentInterpolations),
  ...Object.values(paddingInterpolations),
]);

/**
 * Derived from `interpolate`, so the props of another merged group are accepted here at once.
 */
type BoxProps = Parameters<typeof interpolate>[0] & { readonly children?: ComponentChildren };

const Box = ({ children, ...props }: BoxProps) => (
  <div {...propsOf('kx-sample-box', interpolate(props))}>{children}</div>
);

/**
 * Created once and used in all boxes. The keys only have to differ within one box.
 */
const parts = ['Mallow', 'Cork', 'Kinsale'].map((name) => (
  <span key={name} class="kx-sample-part">
    {name}
  </span>
));

/** Shows its parts in a row if there is room, otherwise in a column. */
function ResponsiveBox() {
  const { breakpoint, ref } = useContainerBreakpointValues({ sm: 'column', md: 'row' } as const);
  return (
    <div ref={ref} class="kx-sample-resized">
      <Box direction={breakpoint ?? 'column'} gap="2x" padding="3x">
        {parts}
      </Box>
    </div>
  );
}

function ReachedBreakpoints() {
  // An empty array drops a name: `{ sm: true, md: false }` gives only `sm`.
  const reached = Object.entries(useBreakpoints()).flatMap(([name, isReached]) => (isReached ? [name] : []));
  return <p class="workbench-note">The window has reached {reached.join(', ')}.</p>;
}

export const showBoxes = createSample(() => (
  <>
    {justifies.map((justify) => (
      <Fragment key={justify}>
        <h3>Distributed by "{justify}"</h3>
        <Box justify={justify} gap="1x" padding={['1x', '2x']}>
          {parts}
        </Box>
      </Fragment>
    ))}
    <h3>A row from 600 pixels on</h3>
    <ResponsiveBox />
    <ReachedBreakpoints />
  </>
));
