import { device, services, util } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Device',
  render(host) {
    const provider = services.DeviceInfoProvider.getInstance();
    host.append(
      actionsWithLog({
        'This device': () => ({
          platform: device.getPlatform(),
          version: provider.getVersion(),
          model: provider.getModel(),
          online: provider.isOnline(),
          documents: device.getDeviceDocumentsFolder(),
        }),
        'Get the location': () => provider.getCurrentPosition({ timeout: 10_000 }),
        'Pick a photo': () => util.File.getPhoto({ source: 'PHOTOS' }),
        'Ask for camera access': () => util.DevicePermissions.checkAndRequestCameraPermission(),
      }),
    );
  },
};
