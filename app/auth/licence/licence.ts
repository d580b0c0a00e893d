import { HtmlUtils } from 'kxs/kxhtmlutils';
import { device } from 'vkcore';
import common from './eula.html?raw';
import android from './eulaAndroid.html?raw';
import ios from './eulaIos.html?raw';

/** Returns the license agreement, in the version that the phone's app store requires. */
export function createLicence(): readonly Node[] {
  return HtmlUtils.stringToNodeArray(common + (device.isAndroid() ? android : ios));
}
