import { either } from '../../app/texts/texts.ts';
import { fieldTypeLabel, fieldTypeName } from './fieldTypes.ts';
import * as region from './region.ts';
import { children, type PlacedTag, readName, readU16, SETTING_FIELD_OFFSETS } from './region.ts';

/** The sport modes of a watch, to be read and shown. */
export interface CustomModesView {
  exerciseModes: ExerciseModeView[];
  /** The entries of the watch's menu. */
  sportModes: SportModeView[];
}

export interface ExerciseModeView {
  settings: ModeSettingsView;
  displays: DisplayView[];
}

export interface ModeSettingsView {
  name: string;
  activityId: number;
  /** Absent in a mode without settings. */
  customModeId?: number;
  useHw: number;
  altiBaroMode: number;
  recordingInterval: number;
  autolap: number;
  hrHigh: number;
  hrLow: number;
  hrLimitsUse: number;
}

/** What a person sets in a mode, on a watch of either generation. */
export type ModeChanges = Partial<
  Pick<ModeSettingsView, 'name' | 'autolap' | 'hrHigh' | 'hrLow' | 'hrLimitsUse' | 'useHw'>
>;

export interface DisplayView {
  template: number;
  templateName: string;
  templateLabel: string;
  type: number;
  fields: DisplayFieldView[];
  isBuiltIn: boolean;
  /** Its place among all displays of the mode, from 1; only for the user's own. */
  screenNumber?: number;
}

export interface DisplayFieldView {
  index: number;
  indexName: string;
  type: number;
  typeName: string;
  shortcuts: number[];
  typeLabel: string;
}

export interface SportModeView {
  name: string;
  activityId: number;
  /** Positions of the exercise modes, one per leg. */
  legs: number[];
}

/** Fails only when the bytes don't begin with the region's root. */
export function decode(bytes: Uint8Array): CustomModesView {
  const root = region.readTag(bytes, 0);
  if (root?.tagId !== region.DEVICE_CUSTOM) {
    const found = root ? `0x${root.tagId.toString(16)}` : 'nothing';
    throw new Error(`expected DEVICE_CUSTOM at offset 0, got ${found}`);
  }
  const view: CustomModesView = { exerciseModes: [], sportModes: [] };
  for (const list of children(bytes, { ...root, at: region.TAG_HEADER })) {
    for (const item of children(bytes, list)) {
      if (list.tagId === region.EXERCISE_MODES && item.tagId === region.EXERCISE_MODES_MODE) {
        view.exerciseModes.push(readExerciseMode(bytes, item));
      } else if (list.tagId === region.SPORT_MODES && item.tagId === region.SPORT_MODE) {
        const sportMode = readSportMode(bytes, item);
        if (sportMode.name) view.sportModes.push(sportMode);
      }
    }
  }
  return view;
}

function readExerciseMode(bytes: Uint8Array, mode: PlacedTag): ExerciseModeView {
  let settings: ModeSettingsView = {
    name: '',
    activityId: 0,
    useHw: 0,
    altiBaroMode: 0,
    recordingInterval: 0,
    autolap: 0,
    hrHigh: 0,
    hrLow: 0,
    hrLimitsUse: 0,
  };
  const displays: DisplayView[] = [];
  for (const child of children(bytes, mode)) {
    if (child.tagId === region.EXERCISE_MODES_SETTING_NAME_LEN64) settings = readSettings(bytes, child.at);
    if (child.tagId !== region.EXERCISE_MODES_DISPLAYS) continue;
    for (const display of children(bytes, child)) {
      if (display.tagId !== region.EXERCISE_MODES_DISPLAY) continue;
      displays.push(readDisplay(bytes, display, displays.length + 1));
    }
  }
  return { settings, displays };
}

function readSettings(bytes: Uint8Array, at: number): ModeSettingsView {
  const field = (name: region.SettingFieldName) => readU16(bytes, at + SETTING_FIELD_OFFSETS[name]);
  return {
    name: readName(bytes, at, region.NAME_FIELD_WIDTH),
    activityId: field('ActivityID'),
    customModeId: field('CustomModeIdLow') + 65536 * field('CustomModeIdHigh'),
    useHw: field('UseHw'),
    altiBaroMode: field('AltiBaroMode'),
    recordingInterval: field('RecordingInterval'),
    autolap: field('Autolap'),
    hrHigh: field('HrHigh'),
    hrLow: field('HrLow'),
    hrLimitsUse: field('HrLimitsUse'),
  };
}

function readDisplay(bytes: Uint8Array, display: PlacedTag, position: number): DisplayView {
  let template = 0;
  let type = 0;
  const fields: DisplayFieldView[] = [];
  for (const child of children(bytes, display)) {
    if (child.tagId === region.EXERCISE_MODES_DISP_SETTING) {
      template = readU16(bytes, child.at);
      if (child.length >= 4) type = readU16(bytes, child.at + 2);
    } else if (child.tagId === region.EXERCISE_MODES_DISP_FIELD) {
      fields.push(readField(bytes, child));
    }
  }
  const templateName = fieldTypeName(template);
  const isBuiltIn = type !== region.USER_DISPLAY_TYPE;
  return {
    template,
    templateName,
    templateLabel: fieldTypeLabel(templateName),
    type,
    fields,
    isBuiltIn,
    ...(isBuiltIn ? {} : { screenNumber: position }),
  };
}

function readField(bytes: Uint8Array, field: PlacedTag): DisplayFieldView {
  let index = 0;
  let type = 0;
  const shortcuts: number[] = [];
  for (const child of children(bytes, field)) {
    if (child.tagId === region.EXERCISE_MODES_DISP_FIELD_SETTING) {
      index = readU16(bytes, child.at);
      type = readU16(bytes, child.at + 2);
    } else if (child.tagId === region.EXERCISE_MODES_DISP_FIELD_SHORTCUT) {
      shortcuts.push(readU16(bytes, child.at));
    }
  }
  return fieldView(index, type, shortcuts);
}

/** A field of a data screen with the names of what it shows. */
export function fieldView(index: number, type: number, shortcuts: number[]): DisplayFieldView {
  const typeName = fieldTypeName(type);
  return {
    index,
    indexName: fieldTypeName(index),
    type,
    typeName,
    shortcuts,
    typeLabel: type === 0 ? shortcutsLabel(shortcuts) : fieldTypeLabel(typeName),
  };
}

const shortcutsLabel = (shortcuts: number[]) =>
  shortcuts.map((type) => fieldTypeLabel(fieldTypeName(type))).join(', ') || either('Empty', 'Vide');

function readSportMode(bytes: Uint8Array, entry: PlacedTag): SportModeView {
  const view: SportModeView = { name: '', activityId: 0, legs: [] };
  for (const { tagId, at, length } of children(bytes, entry)) {
    if (tagId === region.SPORT_MODE_SETTING_NAME_LEN64) view.name = readName(bytes, at, length);
    else if (tagId === region.SPORT_MODE_ACTIVITY_ID) view.activityId = readU16(bytes, at);
    else if (tagId === region.SPORT_MODE_EXERCISE) view.legs.push(readU16(bytes, at));
  }
  return view;
}
