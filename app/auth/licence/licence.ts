import { HtmlUtils } from 'kxs/kxhtmlutils';
import { device } from 'vkcore';

/** The licence agreement, as stores of phones want it to read. */
export async function loadLicence(): Promise<readonly Node[]> {
  const [common, own] = await Promise.all([
    import('./eula.html?raw'),
    device.isAndroid() ? import('./eulaAndroid.html?raw') : import('./eulaIos.html?raw'),
  ]);
  return HtmlUtils.stringToNodeArray(common.default + own.default);
}
