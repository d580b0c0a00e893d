import type { screens } from 'vkcore';

// The login needs no layouts, so the code that builds them is loaded when the core first asks for one.
const loadLayouts = () => import('../layout/viewConstructor.ts');

/** Gives the core the layouts in which the app shows records. */
export const AppLayoutProvider: screens.AppLayoutProvider = {
  async getLayout(...request) {
    const { getLayout } = await loadLayouts();
    return getLayout(...request);
  },
  async getChildLayout(...request) {
    const { getChildLayout } = await loadLayouts();
    return getChildLayout(...request);
  },
  /**
   * Returns the server's description of report configurations as text. The application definition doesn't contain it.
   */
  async getDataVisualizationConfigDescribe() {
    return (await import('./dataVisualizationConfigsDescribe.json?raw')).default;
  },
};
