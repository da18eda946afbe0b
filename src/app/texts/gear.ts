import { defineTexts } from '../../base/defineTexts.ts';
import { activities } from '../../base/plurals.ts';

export const gearTexts = defineTexts({
  gearBikes: ['Bikes', 'Vélos'],
  gearShoes: ['Shoes', 'Chaussures'],
  gearAddBike: ['Add bike', 'Ajouter un vélo'],
  gearAddShoes: ['Add shoes', 'Ajouter des chaussures'],
  gearBoards: ['Boards', 'Planches'],
  gearAddBoard: ['Add board', 'Ajouter une planche'],
  gearSails: ['Sails', 'Voiles'],
  gearAddSail: ['Add sail', 'Ajouter une voile'],
  gearWings: ['Wings', 'Ailes'],
  gearAddWing: ['Add wing', 'Ajouter une aile'],
  gearFoils: ['Foils', 'Foils'],
  gearAddFoil: ['Add foil', 'Ajouter un foil'],
  gearFins: ['Fins', 'Ailerons'],
  gearAddFin: ['Add fin', 'Ajouter un aileron'],
  gearAddPart: ['Add component', 'Ajouter un composant'],
  gearAddReminder: ['Add reminder', 'Ajouter un rappel'],
  gearName: ['Name', 'Nom'],
  gearRetired: ['Retired', 'Hors service'],
  gearPrimaryShort: ['Primary', 'Principal'],
  gearRetire: ['Retire', 'Mettre hors service'],
  gearUnretire: ['Use again', 'Remettre en service'],
  gearDelete: ['Delete', 'Supprimer'],
  gearDeleteReminder: ['Delete this reminder', 'Supprimer ce rappel'],
  gearDefaultFor: ['Default gear per sport', 'Matériel par défaut par sport'],
  gearNoDefault: ['None', 'Aucun'],
  gearTrackedHere: (km: string | number, count: number) => {
    const [english, french] = activities(count);
    return [`including ${km} km counted here (${english})`, `dont ${km} km comptés ici (${french})`];
  },
  gearReminderDistance: ['Distance (km)', 'Distance (km)'],
  gearReminderTime: ['Time (h)', 'Temps (h)'],
  gearReminderDays: ['Days', 'Jours'],
  gearReminderActivities: ['Activities', 'Activités'],
  gearDue: ['Due', 'À faire'],
  gearDueSoon: ['Soon', 'Bientôt'],
  gearSnooze: ['Snooze', 'Reporter'],
  gearEmpty: ['No gear yet', 'Pas encore de matériel'],
  gearPickTitle: ['Gear used for this activity', 'Matériel utilisé pour cette activité'],
  gearPickClear: ['Clear', 'Retirer'],
});
