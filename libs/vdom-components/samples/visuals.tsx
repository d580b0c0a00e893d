/*
 * Shows icons, links, badges, chips, texts and shapes side by side, so that their looks can be
 * compared. Where the library exports a list, such as `iconColors`, `badgeVariants` or
 * `textSizes`, the page goes through it, so a new entry appears without a change here. Nothing on
 * the page holds state of its own.
 */
import * as icons from '../icons/index.ts';
import { AspectRatio, Center, Text, textSizes, textVariants } from '../layout/index.ts';
import { Badge, badgeVariants, Chip, HighlightText, Link, Skeleton } from '../visuals/index.ts';
import { createSample } from './show.tsx';

/**
 * The namespace itself is still needed, because the row of colors takes `icons.IcoSuccessS` from
 * it. That row repeats a single icon, so only the color differs.
 */
const { iconsThemed, iconColors } = icons;

/**
 * The link variants and aspect ratios are written out, so new ones have to be added by hand. The
 * text variants stand in one paragraph, and each ends with a space inside its string, because JSX
 * puts nothing between mapped elements and the words would run together.
 */
export const showVisuals = createSample(() => (
  <>
    <h3>Icons by purpose</h3>
    <div class="workbench-row">
      {Object.entries(iconsThemed).map(([name, Themed]) => (
        <Themed key={name} size="6x" accessibleLabel={name} />
      ))}
    </div>
    <h3>Icon colors</h3>
    <div class="workbench-row">
      {iconColors.map((color) => (
        <icons.IcoSuccessS key={color} size="6x" color={color} accessibleLabel={color} />
      ))}
    </div>
    <h3>Links</h3>
    <p>
      The offer is good until Friday, as <Link placement="embedded">agreed with Aoife</Link>.
    </p>
    <div class="workbench-row">
      {(['default', 'primary', 'secondary'] as const).map((variant) => (
        <Link key={variant} variant={variant} href="#components/visuals">
          {variant}
        </Link>
      ))}
    </div>
    <h3>Badges</h3>
    <div class="workbench-row">
      {badgeVariants.map((variant) => (
        <Badge key={variant} variant={variant}>
          {variant}
        </Badge>
      ))}
      <Badge size="sm">3</Badge>
      <Badge placement="end">At the end</Badge>
    </div>
    <h3>Chips</h3>
    <div class="workbench-row">
      <Chip accessibleLabel="Off">12</Chip>
      <Chip accessibleLabel="On" isSelected>
        12
      </Chip>
      <Chip isDisabled>12</Chip>
    </div>
    <h3>Texts</h3>
    {textSizes.map((size) => (
      <div key={size}>
        <Text size={size}>Size {size}</Text>
      </div>
    ))}
    <p class="workbench-tile">
      {textVariants.map((variant) => (
        <Text key={variant} variant={variant} weight="semiBold">
          {`${variant} `}
        </Text>
      ))}
    </p>
    <Text truncation="ellipsis">Aoife wants the night shift to keep running during the whole of the swap.</Text>
    <Text lineClamp={2}>
      Aoife wants the night shift to keep running during the swap. Call the plant before, and ask for the foreman, who
      has the keys to the yard.
    </Text>
    <p>
      <HighlightText matchText="mal">Mallow, normally</HighlightText>
    </p>
    <h3>Aspect ratios, and a placeholder for loading content</h3>
    <div class="workbench-row">
      {['1/1', '16/9'].map((ratio) => (
        <div key={ratio} class="kx-sample-shape">
          <AspectRatio ratio={ratio}>
            <Center>{ratio}</Center>
          </AspectRatio>
        </div>
      ))}
    </div>
    <Skeleton height="6x" borderRadius="12px" />
  </>
));
