/** What the app has stored on a device, in a form that the desk can show. */
export type DeskContent = DeskRoute | DeskWorkout | DeskScreens | DeskSportMode | DeskApp;

export interface DeskRoute {
  kind: 'route';
  title: string;
  line: readonly { lat: number; lon: number }[];
}

export interface DeskWorkout {
  kind: 'workout';
  title: string;
  /** The kind, length and target of each step. */
  steps: readonly string[];
}

/** In the order of the devices' own numbers for them. */
export const deskIntensities = ['work', 'recovery', 'warm-up', 'cool-down'] as const;

export interface DeskScreens {
  kind: 'screens';
  /** The maker whose numbers the fields have. */
  maker: 'bryton' | 'magene';
  screens: readonly (readonly number[])[];
}

export interface DeskSportMode {
  kind: 'sportMode';
  title: string;
  /** The mode's settings in one line, or the sports of a multisport mode in order. */
  settings: string;
  /** The field types of each user-defined screen. */
  screens: readonly (readonly number[])[];
}

/** A program, or something else that a watch stores under a name. */
export interface DeskApp {
  kind: 'app';
  title: string;
  about: string;
}
