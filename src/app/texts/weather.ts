/*
 * Words for the state of the sky, the wind and the day's temperatures, in English and then French.
 * Texts with figures are functions that put in the numbers as they get them, so any rounding has
 * to happen before the call.
 */
import { defineTexts } from '../../base/defineTexts.ts';

export const weatherTexts = defineTexts({
  weatherClear: ['Clear sky', 'Ciel dégagé'],
  weatherMainlyClear: ['Mainly clear', 'Généralement dégagé'],
  weatherPartlyCloudy: ['Partly cloudy', 'Partiellement nuageux'],
  weatherOvercast: ['Overcast', 'Couvert'],
  weatherFog: ['Fog', 'Brouillard'],
  weatherDrizzle: ['Drizzle', 'Bruine'],
  weatherRain: ['Rain', 'Pluie'],
  weatherRainShowers: ['Rain showers', 'Averses'],
  weatherSnow: ['Snow', 'Neige'],
  weatherSnowShowers: ['Snow showers', 'Averses de neige'],
  weatherThunderstorm: ['Thunderstorm', 'Orage'],
  weatherUnknown: ['Unknown', 'Inconnu'],
  weatherOffline: [
    "You're offline, go outside to check the weather!",
    'Vous êtes hors ligne, sortez pour vérifier la météo !',
  ],
  // Without a point (null, undefined or empty) only the speed is shown. The same point goes into
  // both languages: 12 and "SW" give "Wind SW 12 km/h" but also "Vent SW 12 km/h", so French needs
  // "SO" passed in.
  weatherWind: (speedKmh: number, point?: string | null) => [
    point ? `Wind ${point} ${speedKmh} km/h` : `Wind ${speedKmh} km/h`,
    point ? `Vent ${point} ${speedKmh} km/h` : `Vent ${speedKmh} km/h`,
  ],
  weatherCardinals: [
    ['N', 'NE', 'E', 'SE', 'S', 'SW', 'W', 'NW'],
    ['N', 'NE', 'E', 'SE', 'S', 'SO', 'O', 'NO'],
  ],
  weatherHighLow: (high: number, low: number) => [
    `High ${high}°, low ${low}°`,
    `Max. ${high}°, min. ${low}°`,
  ],
  weatherHighLowShort: (high: number, low: number) => [`${high}°/${low}°`, `${high}°/${low}°`],
  weatherToday: ['Today', 'Aujourd’hui'],
});
