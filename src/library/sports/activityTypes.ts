import type { SportName } from '../../app/texts/sportTitles.ts';

export interface ActivityTypeEntry {
  /** The sport's number in a watch's sport mode. */
  id: number;
  /** The app's name for the sport, wherever an activity comes from. */
  name: string;
  color: string;
}

const grey = '#9d9d9d';
const lime = '#ade539';
const yellow = '#f3cd06';
const orange = '#f47830';
const blue = '#1986e7';
const red = '#fa1b4f';
const green = '#19b251';
const deepBlue = '#2a67e3';
const violet = '#9b5cff';
const cyan = '#17b5e7';

const sports: [id: number, name: SportName, color: string][] = [
  [1, 'Unspecified sport', grey],
  [2, 'Multisport', lime],
  [3, 'Running', yellow],
  [4, 'Cycling', orange],
  [5, 'Mountain biking', orange],
  [6, 'Pool swimming', blue],
  [8, 'Roller skating', lime],
  [9, 'Aerobics', red],
  [10, 'Yoga / pilates', red],
  [11, 'Trekking', green],
  [12, 'Walking', green],
  [13, 'Sailing', blue],
  [14, 'Kayaking', blue],
  [15, 'Rowing', blue],
  [16, 'Climbing', green],
  [17, 'Indoor cycling', orange],
  [18, 'Circuit training', red],
  [19, 'Triathlon', lime],
  [20, 'Alpine skiing', deepBlue],
  [21, 'Snowboarding', deepBlue],
  [22, 'Cross-country skiing', deepBlue],
  [23, 'Weight training', red],
  [24, 'Basketball', violet],
  [25, 'Soccer / football', violet],
  [26, 'Ice hockey', violet],
  [27, 'Volleyball', violet],
  [28, 'American football', violet],
  [29, 'Softball', violet],
  [30, 'Cheerleading', violet],
  [31, 'Baseball', violet],
  [33, 'Tennis', violet],
  [34, 'Badminton', violet],
  [35, 'Table tennis', violet],
  [36, 'Racquet ball', violet],
  [37, 'Squash', violet],
  [38, 'Martial arts', red],
  [39, 'Boxing', red],
  [40, 'Floorball', violet],
  [51, 'Scuba diving', cyan],
  [52, 'Free diving', cyan],
  [53, 'Snorkeling', grey],
  [54, 'Surfing', grey],
  [55, 'Swimrun', grey],
  [56, 'Duathlon', grey],
  [57, 'Aquathlon', grey],
  [58, 'Obstacle racing', lime],
  [61, 'Adventure racing', lime],
  [62, 'Bowling', violet],
  [63, 'Cricket', violet],
  [64, 'Crosstrainer', red],
  [65, 'Dancing', red],
  [66, 'Golf', violet],
  [67, 'Gymnastics', red],
  [68, 'Handball', violet],
  [69, 'Horseback riding', green],
  [70, 'Ice skating', deepBlue],
  [71, 'Indoor rowing', red],
  [72, 'Canoeing', blue],
  [73, 'Motorsports', lime],
  [74, 'Mountaineering', green],
  [75, 'Orienteering', lime],
  [76, 'Rugby', violet],
  [78, 'Ski touring', deepBlue],
  [79, 'Stretching', red],
  [80, 'Telemark skiing', deepBlue],
  [81, 'Track and field', lime],
  [82, 'Trail running', yellow],
  [83, 'Openwater swimming', blue],
  [84, 'Nordic walking', green],
  [85, 'Snow shoeing', deepBlue],
  [86, 'Windsurfing', blue],
  [87, 'Kettlebell', red],
  [88, 'Roller skiing', lime],
  [89, 'Standup paddling', blue],
  [90, 'Cross training', lime],
  [91, 'Kitesurfing / kiting', blue],
  [92, 'Paragliding', green],
  [93, 'Treadmill', yellow],
  [94, 'Frisbee', violet],
  [95, 'Indoor training', red],
  [96, 'Hiking', green],
  [97, 'Fishing', green],
  [98, 'Hunting', green],
  [99, 'Transition', grey],
];

/** By id, in ascending order. */
export const ACTIVITY_TYPES: Readonly<Record<number, ActivityTypeEntry>> = Object.fromEntries(
  sports.map(([id, name, color]) => [id, { id, name, color }]),
);
