import type { screens } from 'vkcore';

// The login needs no layouts: what builds them loads when the core first asks.
const loadLayouts = () => import('../layout/viewConstructor.ts');

/** Tells the core how the app shows records. */
export const AppLayoutProvider: screens.AppLayoutProvider = {
  async getLayout(...request) {
    const { getLayout } = await loadLayouts();
    return getLayout(...request);
  },
  async getChildLayout(...request) {
    const { getChildLayout } = await loadLayouts();
    return getChildLayout(...request);
  },
  /** The text of the server's own description of report configurations, which the definition does not hold. */
  async getDataVisualizationConfigDescribe() {
    return (await import('./dataVisualizationConfigsDescribe.json?raw')).default;
  },
};
