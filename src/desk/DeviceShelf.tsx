/*
 * Shows the virtual devices in one section for each group, or a single note while there are none
 * to show. The state comes from useVirtualDesk, which turns from "waiting" to "absent" when the
 * app takes too long, and holds the devices once it has started.
 */
import { DeviceCard } from './DeviceCard.tsx';
import { standInsAddress } from './standIns.ts';
import type { DeskState } from './useVirtualDesk.ts';

/** All virtual devices, by group. */
export function DeviceShelf({ desk }: { desk: DeskState }) {
  if (desk === 'absent')
    return <p className="shelf note">The app hasn’t started, so there are no devices.</p>;
  // An empty list gets the same note as an app that is still starting. Below this line, the state
  // is known to hold devices.
  if (desk === 'waiting' || !desk.devices.length) return <p className="shelf note">Loading the devices …</p>;
  // Groups appear in the order of their first device, and the devices keep their order within a
  // group.
  const groups = [...new Set(desk.devices.map(({ group }) => group))];
  return (
    <div className="shelf">
      <p className="intro">
        Plug in a device, and the app reads its activities. For Bluetooth, choose “Pair” in the app as well.
        All devices are virtual and keep what the app writes to them.
      </p>
      {!standInsAddress && (
        <p className="intro">
          Their made-up activities go into your own library. To try things out, start{' '}
          <code>npm run demo</code> instead: it has a library of its own.
        </p>
      )}
      {groups.map((name) => (
        <section key={name} aria-label={name}>
          <h2>{name}</h2>
          <div className="cards">
            {desk.devices
              .filter(({ group }) => group === name)
              .map((device) => (
                <DeviceCard key={device.id} device={device} />
              ))}
          </div>
        </section>
      ))}
    </div>
  );
}
