/*
 * Holds the state and the actions behind the export sheet of one activity. Most actions close the
 * menu first, then work on the activity's source file and report the outcome in an alert, so
 * failures of the work reach the user and not the caller. Sending to the ranking takes two steps:
 * `sendToRanking` loads the boards into `choice`, and `sendToBdv` uploads with the one picked. The
 * uploads to Strava and Runalyze get a FIT file from the library instead of using the source file.
 */
import { messageOf } from '../../app/errors.ts';
import type { RouteParams, ShownActivity } from '../../app/routes.ts';
import { activityTitle } from '../../app/screenTitles.ts';
import { t } from '../../app/texts/texts.ts';
import { roundTo } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { createStore, type Store } from '../../base/store.ts';
import { readGpxFile } from '../../library/files/activityFiles.ts';
import { parseTrackPoints } from '../../library/formats/activityGpx.ts';
import { getFitFile } from '../../library/store/fitExport.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { GPX_TYPE, saveToDownloads, shareFile } from '../../phone/userFiles.ts';
import {
  type BdvSupport,
  fetchBdvSupports,
  getBdvAccount,
  RANKING_SERVICE_LABEL,
  uploadSessionToBdv,
} from '../../services/rankingClient.ts';
import { getRunalyzeApiKey, uploadFitToRunalyze } from '../../services/runalyzeClient.ts';
import { isAuthenticated, uploadFitToStrava } from '../../services/stravaClient.ts';
import { makeGpxFromSml, typeOf } from './exportFiles.ts';

/**
 * `isOpen` and `choice` together decide whether the sheet is visible, so closing has to reset
 * both.
 */
interface ExportMenuState {
  isOpen: boolean;
  isPickingGear: boolean;
  /** Set while the user chooses the type of board. */
  choice: { idUser: string; supports: BdvSupport[] } | null;
  rankingBusy: boolean;
  /** Whether an upload to Strava or Runalyze is running. */
  isUploading: boolean;
  /** Whether a key for Runalyze is saved. */
  hasRunalyze: boolean;
}

/**
 * Offers reading and subscribing but not `set`, so the state changes only through these actions.
 */
export interface ExportMenu extends Pick<Store<ExportMenuState>, 'get' | 'subscribe'> {
  toggle(): void;
  close(): void;
  sendToRanking(): Promise<void>;
  sendToBdv(supportId: number): Promise<void>;
  shareSource(): Promise<void>;
  shareGpx(): Promise<void>;
  saveSource(): Promise<void>;
  saveGpx(): Promise<void>;
  uploadToStrava(): Promise<void>;
  uploadToRunalyze(): Promise<void>;
  forecastWeather(): Promise<void>;
  pickGear(): void;
  gearPicked(): void;
}

/** The export actions for an activity. `source` returns the activity's source file, or null. */
export function createExportMenu(
  activity: ShownActivity,
  source: () => string | null | undefined,
  openSettings: () => void,
  openWeather: (route: RouteParams['RouteWeather']) => void,
): ExportMenu {
  const state = createStore<ExportMenuState>({
    isOpen: false,
    isPickingGear: false,
    choice: null,
    rankingBusy: false,
    isUploading: false,
    hasRunalyze: false,
  });
  // Clearing `choice` matters as much as `isOpen`: the sheet stays visible while either is set.
  const close = () => state.set({ isOpen: false, choice: null });

  /** Runs an action with the activity's source file, or says that there is none. */
  const withSource = async (failureText: string, action: (path: string) => Promise<void>) => {
    // The menu closes before the action starts, so it isn't left open behind the share or save
    // dialog.
    close();
    // Asked for at each press and not kept, so a file that was loaded after the menu was created
    // is found.
    const path = source();
    if (!path) return explainNoSml();
    try {
      await action(path);
    } catch (error) {
      showAlert(t.error, failureText + messageOf(error));
    }
  };

  // Sets the busy flag around the work and turns a failure into an alert. The error isn't thrown
  // again, so the flag is cleared on both paths.
  const whileRankingBusy = async (work: () => Promise<void>) => {
    state.set({ rankingBusy: true });
    try {
      await work();
    } catch (error) {
      close();
      showAlert(RANKING_SERVICE_LABEL, messageOf(error));
    }
    state.set({ rankingBusy: false });
  };

  // Runs with the menu still open, because the boards replace the actions in the same sheet. Only
  // when the account or its key is missing does it close the menu and say where to sign in.
  const chooseSupport = async () => {
    const account = await getBdvAccount();
    // An account can exist without a key. It then gets the text that asks to sign in again, not
    // the one for a first sign-in.
    if (account?.key) {
      const supports = await fetchBdvSupports(account.key, account.idUser);
      // The user may have closed the menu meanwhile.
      if (state.get().isOpen) state.set({ choice: { idUser: account.idUser, supports } });
      return;
    }
    close();
    showAlert(
      RANKING_SERVICE_LABEL,
      account
        ? either(
            `Sign in again, under Settings → ${RANKING_SERVICE_LABEL}: the key for this app is missing.`,
            `Reconnectez-vous dans Paramètres → ${RANKING_SERVICE_LABEL} : il manque la clé pour cette app.`,
          )
        : either(
            `Sign in to ${RANKING_SERVICE_LABEL} first, under Settings → Connections.`,
            `Connectez-vous d’abord à ${RANKING_SERVICE_LABEL}, dans Paramètres → Connexions.`,
          ),
    );
  };

  // Leaves its errors and the reset of `isUploading` to `uploadToStrava`, so it must be called
  // from there.
  const sendFitToStrava = async () => {
    if (!(await isAuthenticated())) {
      showAlert('Strava', t.stravaNotConnected, [
        { text: t.cancel, style: 'cancel' },
        { text: t.settings, onPress: openSettings },
      ]);
      return;
    }
    // Set only after the sign-in check, so the button doesn't look busy while the user is merely
    // asked to connect.
    state.set({ isUploading: true });
    const fit = await getFitFile(activity.gpx_path, activity);
    const { stravaUrl, isKnown } = await uploadFitToStrava(fit, activity.activity_type);
    const known = either('This activity is already on Strava.', 'Cette activité est déjà sur Strava.');
    showAlert('Strava', isKnown ? known : t.stravaSuccess, [
      { text: t.close, style: 'cancel' },
      { text: t.viewOnStrava, onPress: () => phone().links.open(stravaUrl) },
    ]);
  };

  return {
    get: state.get,
    subscribe: state.subscribe,
    close,
    toggle() {
      state.set({ isOpen: !state.get().isOpen });
      // A key that can't be read counts as no key: the Runalyze row is hidden and the menu still
      // opens. The lookup runs at each toggle, also when closing.
      const tell = (key: string | null) => state.set({ hasRunalyze: !!key });
      getRunalyzeApiKey().then(tell, () => tell(null));
    },

    async sendToRanking() {
      // The menu stays open here, unlike in the other actions, since `chooseSupport` shows the
      // boards only if it is still open.
      if (source()) return whileRankingBusy(chooseSupport);
      close();
      explainNoSml();
    },
    async sendToBdv(supportId) {
      // Must be read before `close`, which sets `choice` to null.
      const { choice } = state.get();
      const path = source();
      close();
      if (!choice || !path) return;
      await whileRankingBusy(async () => {
        // The choice holds the user's id but not the key, so the account is read again. If the key
        // has gone meanwhile, nothing is sent.
        const account = await getBdvAccount();
        if (!account?.key) return;
        const { summary } = await uploadSessionToBdv(account.key, choice.idUser, supportId, path);
        showAlert(RANKING_SERVICE_LABEL, summary);
      });
    },

    shareSource: () => withSource(t.shareError, (path) => shareFile(path, typeOf(path))),
    shareGpx: () =>
      withSource(t.shareError, async (path) => shareFile((await makeGpxFromSml(path)).path, GPX_TYPE)),
    saveSource: () =>
      withSource(t.saveError, async (path) => {
        // The saved file keeps the name of the source, and the alert shows that name.
        const name = fileNameOf(path);
        await saveToDownloads(path, name, 'application/octet-stream');
        showAlert(t.savedOk, t.savedMsg(name));
      }),
    saveGpx: () =>
      withSource(t.saveError, async (path) => {
        // Uses the returned `fileName`, which ends in .gpx, and not the source's name: 1.fit is
        // saved as 1.gpx.
        const gpx = await makeGpxFromSml(path);
        await saveToDownloads(gpx.path, gpx.fileName, GPX_TYPE);
        showAlert(t.savedOk, t.savedMsg(gpx.fileName));
      }),

    async uploadToStrava() {
      close();
      // The catch comes before the reset, so `isUploading` becomes false after success, after
      // failure and when the user isn't connected.
      await sendFitToStrava().catch((error) => showAlert(t.stravaError, messageOf(error)));
      state.set({ isUploading: false });
    },
    async uploadToRunalyze() {
      close();
      state.set({ isUploading: true });
      try {
        const key = await getRunalyzeApiKey();
        // Ends without a message if the key was removed after the menu had opened; `finally` still
        // clears the flag.
        if (!key) return;
        await uploadFitToRunalyze(await getFitFile(activity.gpx_path, activity), key);
        showAlert('Runalyze', either('Activity sent to Runalyze!', 'Activité envoyée à Runalyze !'));
      } catch (error) {
        const failed = either('The activity could not be uploaded.', 'L’activité n’a pas pu être envoyée.');
        showAlert('Runalyze', `${failed}\n${messageOf(error)}`);
      } finally {
        state.set({ isUploading: false });
      }
    },
    async forecastWeather() {
      close();
      try {
        // A missing path gives an empty list and so ends in the same "no track" alert as a file
        // with fewer than two points.
        const points = activity.gpx_path ? parseTrackPoints(await readGpxFile(activity.gpx_path)) : [];
        if (points.length < 2) throw new Error(t.noTrack);
        // Points without a measured elevation pass null, so their number isn't taken for a height.
        // `isStart` is added only where it is set.
        openWeather({
          name: activityTitle(activity),
          paceKmh: paceOf(activity),
          route: points.map(({ lat, lon, elevation, noElevation, isStart }) => ({
            lat,
            lon,
            ele: noElevation ? null : elevation,
            ...(isStart && { isStart }),
          })),
        });
      } catch (error) {
        showAlert(t.error, messageOf(error));
      }
    },
    pickGear() {
      close();
      // Stays true until `gearPicked` is called; closing the menu doesn't reset it.
      state.set({ isPickingGear: true });
    },
    gearPicked: () => state.set({ isPickingGear: false }),
  };
}

/** The speed of the activity, so that the forecast for a walk isn't made for a ride. */
function paceOf({ distance_m, duration_s }: ShownActivity): number | undefined {
  // Metres per second times 3.6 gives km/h: 5000 m in 1800 s is 10 km/h. A result below 1, such as
  // 200 m in 900 s (0.8 km/h), gives undefined instead of a pace.
  const kmh = roundTo((distance_m / duration_s) * 3.6, 1);
  return kmh >= 1 ? kmh : undefined;
}

function explainNoSml(): void {
  showAlert(
    either('File of the activity', 'Fichier de l’activité'),
    either(
      'There is no FIT or GPX file for this activity. Load it on Home, from a file or from the device.',
      'Aucun fichier FIT ou GPX n’existe pour cette activité. Chargez-le depuis l’accueil, à partir d’un fichier ou de l’appareil.',
    ),
  );
}
