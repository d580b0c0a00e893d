/** Minimum width of a truncated label, in pixels. */
const minimumLabel = 80;

export interface TabSize {
  /** Width of the whole tab, in pixels. */
  readonly width: number;
  /** Width of its full label, in pixels. */
  readonly label: number;
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, each) => total + each, 0);

/**
 * Divides a bar among labels that don't fit, and returns the width of each. Labels shorter than an equal share leave
 * their unused width to the longer ones, in proportion to their length.
 */
export function shareWidth(
  labels: readonly number[],
  {
    width,
    besideLabel: widthBesideLabel,
    minimum = minimumLabel,
  }: { width: number; besideLabel: number; minimum?: number },
): readonly number[] {
  const share = Math.max(width / labels.length - widthBesideLabel, minimum);
  const unusedWidth = sum(labels.map((label) => Math.max(share - label, 0)));
  const longLabelsWidth = sum(labels.filter((label) => label >= share));
  return labels.map((label) => (label > share ? share + (unusedWidth * label) / longLabelsWidth : label));
}

/**
 * Returns the label widths with which the tabs fit into a bar, or undefined if they fit untruncated. If even truncated
 * labels don't fit, the tabs that stay in the bar share the space beside the overflow button.
 */
export function shareBar(tabs: readonly TabSize[], width: number, buttonWidth: number): readonly number[] | undefined {
  const fitsUntruncated =
    countFitting(
      tabs.map((tab) => tab.width),
      width,
      buttonWidth,
    ) === tabs.length;
  if (fitsUntruncated) return undefined;
  const widthBesideLabel = Math.max(...tabs.map((tab) => tab.width - tab.label));
  const labels = tabs.map(({ label }) => label);
  const shares = shareWidth(labels, { width, besideLabel: widthBesideLabel });
  const widths = tabs.map((tab, index) => tab.width - tab.label + Math.min(tab.label, shares[index] ?? 0));
  const count = buttonWidth > 0 ? countFitting(widths, width, buttonWidth) : tabs.length;
  if (count === tabs.length) return shares.map((share, index) => Math.min(share, labels[index] ?? 0));
  const sharesBesideButton = shareWidth(labels.slice(0, count), {
    width: width - buttonWidth,
    besideLabel: widthBesideLabel,
  });
  return labels.map((label, index) => Math.min(label, sharesBesideButton[index] ?? shares[index] ?? 0));
}

/** Returns how many tabs fit into a bar. Unless all do, the overflow button takes up some of the width. */
export function countFitting(tabs: readonly number[], width: number, buttonWidth: number): number {
  // Allows for the rounding of widths by the browser.
  if (sum(tabs) <= width + 0.5) return tabs.length;
  let remainingWidth = width - buttonWidth;
  const firstOverflowing = tabs.findIndex((tab) => {
    remainingWidth -= tab;
    return remainingWidth < -0.5;
  });
  return firstOverflowing < 0 ? tabs.length - 1 : firstOverflowing;
}
