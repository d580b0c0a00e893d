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
 * Divides a bar among labels that don't fit, and returns the width of each. Labels shorter than an equal share give the
 * rest to the longer ones, in proportion to their length.
 */
export function shareWidth(
  labels: readonly number[],
  { width, besideLabel, minimum = minimumLabel }: { width: number; besideLabel: number; minimum?: number },
): readonly number[] {
  const share = Math.max(width / labels.length - besideLabel, minimum);
  const spare = sum(labels.map((label) => Math.max(share - label, 0)));
  const long = sum(labels.filter((label) => label >= share));
  return labels.map((label) => (label > share ? share + (spare * label) / long : label));
}

/**
 * Returns the label widths with which the tabs fit into a bar, or undefined if they fit anyway. If even truncated
 * labels don't fit, the remaining tabs share the space beside the overflow button.
 */
export function shareBar(tabs: readonly TabSize[], width: number, button: number): readonly number[] | undefined {
  const isWhole =
    countFitting(
      tabs.map((tab) => tab.width),
      width,
      button,
    ) === tabs.length;
  if (isWhole) return undefined;
  const besideLabel = Math.max(...tabs.map((tab) => tab.width - tab.label));
  const labels = tabs.map(({ label }) => label);
  const shares = shareWidth(labels, { width, besideLabel });
  const widths = tabs.map((tab, index) => tab.width - tab.label + Math.min(tab.label, shares[index] ?? 0));
  const count = button > 0 ? countFitting(widths, width, button) : tabs.length;
  if (count === tabs.length) return shares.map((share, index) => Math.min(share, labels[index] ?? 0));
  const staying = shareWidth(labels.slice(0, count), { width: width - button, besideLabel });
  return labels.map((label, index) => Math.min(label, staying[index] ?? shares[index] ?? 0));
}

/** Returns how many tabs fit into a bar. Unless all do, the overflow button takes up some of the width. */
export function countFitting(tabs: readonly number[], width: number, button: number): number {
  // Allows for the rounding of widths by the browser.
  if (sum(tabs) <= width + 0.5) return tabs.length;
  let left = width - button;
  const first = tabs.findIndex((tab) => {
    left -= tab;
    return left < -0.5;
  });
  return first < 0 ? tabs.length - 1 : first;
}
