import { HtmlUtils } from 'kxs/kxhtmlutils';
import { device } from 'vkcore';
import common from './eula.html?raw';
import android from './eulaAndroid.html?raw';
import ios from './eulaIos.html?raw';

/** The licence agreement, as the stores of phones want it to read. */
export function createLicence(): readonly Node[] {
  return HtmlUtils.stringToNodeArray(common + (device.isAndroid() ? android : ios));
}
