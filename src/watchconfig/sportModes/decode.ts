import { either } from '../../base/language.ts';
import { fieldTypeLabel, fieldTypeName } from './fieldTypes.ts';
import { USER_DISPLAY_TYPE } from './region.ts';
import {
  type CustomModesTree,
  type DisplayNode,
  decode as decodeTree,
  type ExerciseModeNode,
  type ModeSettingsNode,
} from './tree.ts';

/** The sport modes of a watch, in a form to show. */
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

/** What the user can change in a mode, on a watch of either generation. */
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
  /** Its position among all displays of the mode, starting at 1; only for the user's own. */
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

/** Throws only if the bytes don't begin with the region's root. */
export const decode = (bytes: Uint8Array): CustomModesView => customModesView(decodeTree(bytes));

export const customModesView = ({ exercise_modes, sport_modes }: CustomModesTree): CustomModesView => ({
  exerciseModes: exercise_modes.map(exerciseModeView),
  sportModes: sport_modes
    .filter(({ Name }) => Name !== '')
    .map(({ Name, ActivityID, Exercises }) => ({ name: Name, activityId: ActivityID, legs: Exercises })),
});

const exerciseModeView = ({ Settings, Displays }: ExerciseModeNode): ExerciseModeView => ({
  settings: Settings ? settingsView(Settings) : NO_SETTINGS,
  displays: Displays.map(displayView),
});

const NO_SETTINGS: ModeSettingsView = {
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

const settingsView = (node: ModeSettingsNode): ModeSettingsView => ({
  name: node.Name,
  activityId: node.ActivityID,
  customModeId: node.CustomModeID,
  useHw: node.UseHw,
  altiBaroMode: node.AltiBaroMode,
  recordingInterval: node.RecordingInterval,
  autolap: node.Autolap,
  hrHigh: node.HrHigh,
  hrLow: node.HrLow,
  hrLimitsUse: node.HrLimitsUse,
});

function displayView({ Template, Type, Fields }: DisplayNode, position: number): DisplayView {
  const templateName = fieldTypeName(Template);
  const isBuiltIn = Type !== USER_DISPLAY_TYPE;
  return {
    template: Template,
    templateName,
    templateLabel: fieldTypeLabel(templateName),
    type: Type,
    fields: Fields.map((field) => fieldView(field.Index, field.Type, field.Shortcuts)),
    isBuiltIn,
    ...(!isBuiltIn && { screenNumber: position + 1 }),
  };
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
