/*
 * Lists what a device holds, each entry drawn by its kind: a route as a line, a workout as its
 * steps, data screens as the names of their fields, an app as its text. Screens serves both bike
 * computers and sport modes; as their field codes have different meanings, it is given the
 * function that names them.
 */
import { useState } from 'react';
import { boundsOf } from '../base/geodesy.ts';
import { FIELD_NAME } from '../devices/bike/bryton/gridFields.ts';
import { FIELD_NAMES } from '../devices/bike/magene/pageFields.ts';
import type { DeskContent, DeskRoute, DeskScreens, DeskWorkout } from '../virtual/deskContents.ts';
import { fieldTypeLabel, fieldTypeName } from '../watchconfig/sportModes/fieldTypes.ts';

/**
 * What the app has put on a device, as the device understood it. Read only while the list is open, because each
 * change of a device redraws all cards on the thread that the app beside them uses.
 */
export function DeviceContents({ read }: { read(): readonly DeskContent[] }) {
  const [isOpen, setOpen] = useState(false);
  const contents = isOpen ? read() : [];
  return (
    <details onToggle={({ currentTarget }) => setOpen(currentTarget.open)}>
      <summary>On the device</summary>
      {contents.map((content, index) => (
        <figure key={index}>
          <figcaption>{content.kind === 'screens' ? 'Data screens' : content.title}</figcaption>
          {content.kind === 'route' && <RouteLine {...content} />}
          {content.kind === 'workout' && <Steps {...content} />}
          {content.kind === 'app' && content.about}
          {content.kind === 'screens' && (
            <Screens screens={content.screens} nameOf={fieldNames[content.maker]} />
          )}
          {content.kind === 'sportMode' && (
            <>
              {content.settings}
              <Screens screens={content.screens} nameOf={(type) => fieldTypeLabel(fieldTypeName(type))} />
            </>
          )}
        </figure>
      ))}
    </details>
  );
}

/**
 * The length of a route's longer side, in units of the view box.
 */
const SIZE = 100;

function RouteLine({ line }: DeskRoute) {
  const { north, south, east, west } = boundsOf(line);
  // Degrees of longitude get shorter away from the equator, by the cosine of the latitude. The
  // route's middle latitude serves for all its points: at 60° north, a degree of longitude is
  // drawn half as long as one of latitude.
  const narrowing = Math.cos((((north + south) / 2) * Math.PI) / 180);
  // The longer side fills SIZE. A route of 0.1 degrees from north to south and, once narrowed,
  // 0.05 from west to east has the scale 100 / 0.1 = 1000 and is drawn 50 wide and 100 high. The
  // 1e-6 prevents a division by zero when all points are the same.
  const scale = SIZE / Math.max(north - south, (east - west) * narrowing, 1e-6);
  // In an SVG, y grows downwards, so it is measured from the northern edge.
  const points = line.map(({ lat, lon }) => `${(lon - west) * narrowing * scale},${(north - lat) * scale}`);
  // The view box adds 3 units on each side of this, which leaves room for the stroke of a line
  // that runs along the edge.
  const [width, height] = [(east - west) * narrowing * scale, (north - south) * scale];
  return (
    <svg className="route" viewBox={`-3 -3 ${width + 6} ${height + 6}`} role="img" aria-label="The route">
      <polyline points={points.join(' ')} />
    </svg>
  );
}

const Steps = ({ steps }: DeskWorkout) => (
  <ol>
    {steps.map((step, index) => (
      <li key={index}>{step}</li>
    ))}
  </ol>
);

/**
 * Chosen by the maker that the content names, because the same code can be another field on
 * another maker's device.
 */
const fieldNames = {
  bryton: (field: number) => FIELD_NAME.get(field),
  magene: (field: number) => FIELD_NAMES.get(field),
};

interface ScreensProps {
  screens: DeskScreens['screens'];
  /**
   * Where this gives undefined, the list shows the code itself.
   */
  nameOf(field: number): string | undefined;
}

const Screens = ({ screens, nameOf }: ScreensProps) => (
  <ol>
    {screens.map((fields, index) => (
      <li key={index}>{fields.map((field) => nameOf(field) ?? field).join(', ')}</li>
    ))}
  </ol>
);
