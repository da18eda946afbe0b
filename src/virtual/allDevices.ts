/*
 * Creates the groups of virtual devices and merges them into one table of modules and one list of
 * devices. Each group gets the same surroundings and reports its changes there, which passes them
 * on to the desk along with whether any device is in use.
 */
import type { NativeModuleTable } from '../phone/nativeModules.ts';
import { placeBikes } from './bike/placeBikes.ts';
import { placeBodyDevices } from './body/placeBodyDevices.ts';
import { catalogModule } from './catalog/catalogModule.ts';
import { desktopComputer } from './catalog/desktopComputer.ts';
import type { AllDevices, DeskDevice, DeskSurroundings } from './desk.ts';
import { placeGarmin } from './garmin/placeGarmin.ts';
import { placeWatches } from './watch/placeWatches.ts';

/** Devices that belong together, and the modules through which the app reaches them. */
export interface DeviceGroup<Name extends keyof NativeModuleTable> {
  modules: Pick<NativeModuleTable, Name>;
  devices: DeskDevice[];
  /** Whether one of the devices is attached or paired. */
  isInUse(): boolean;
}

export interface GroupSurroundings extends Pick<DeskSurroundings, 'eventsOf'> {
  /** Must be called after each change of a device. */
  changed(): void;
}

export async function createAllDevices(desk: DeskSurroundings): Promise<AllDevices> {
  const around: GroupSurroundings = {
    eventsOf: desk.eventsOf,
    // Groups may call this while they are still being placed. The list is empty until all of them
    // exist, so the length check holds back a "not in use" that would rest on no devices.
    changed() {
      desk.changed();
      if (groups.length) desk.setInUse(groups.some((group) => group.isInUse()));
    },
  };
  // Groups with different module names fit in one list because picking never from the table asks
  // for no module at all.
  const groups: DeviceGroup<never>[] = [];
  // Garmin has to be placed before the watches, which need its attached.
  const garmin = await placeGarmin(around);
  const watches = await placeWatches(around, garmin.attached);
  const body = await placeBodyDevices(around);
  const bikes = await placeBikes(around);
  // The order here is the order of the devices in the result, with the desktop computer last.
  groups.push(watches, garmin, bikes, body);
  return {
    modules: {
      ...watches.modules,
      ...garmin.modules,
      ...bikes.modules,
      ...body.modules,
      AmbitCatalog: catalogModule,
    },
    devices: [...groups.flatMap(({ devices }) => devices), desktopComputer],
  };
}
