export { Constants } from '../constants/index.ts';
export { ViewType } from '../constants/viewType.ts';
export { AppHandler } from '../device/appHandler.ts';
export * as DevicePermissions from '../device/devicePermissions.ts';
export * as File from '../device/file.ts';
export { ScriptError, VKCoreError } from '../errors/vkCoreError.ts';
export { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
export { LogMonitor } from '../log/logMonitor.ts';
export * as Utility from '../utility/utility.ts';
