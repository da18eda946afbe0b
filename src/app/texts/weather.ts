import { defineTexts } from './defineTexts.ts';

export const weatherTexts = defineTexts({
  weatherClear: ['Weather clear', 'Weather clear'],
  weatherMainlyClear: ['Weather mainly clear', 'Weather mainly clear'],
  weatherPartlyCloudy: ['Weather partly cloudy', 'Weather partly cloudy'],
  weatherOvercast: ['Weather overcast', 'Weather overcast'],
  weatherFog: ['Weather fog', 'Weather fog'],
  weatherDrizzle: ['Weather drizzle', 'Weather drizzle'],
  weatherRain: ['Weather rain', 'Weather rain'],
  weatherRainShowers: ['Weather rain showers', 'Weather rain showers'],
  weatherSnow: ['Weather snow', 'Weather snow'],
  weatherSnowShowers: ['Weather snow showers', 'Weather snow showers'],
  weatherThunderstorm: ['Weather thunderstorm', 'Weather thunderstorm'],
  weatherUnknown: ['Weather unknown', 'Weather unknown'],
  weatherOffline: [
    "You're offline, go outside to check the weather!",
    'Vous êtes hors ligne, sortez pour vérifier la météo !',
  ],
  weatherWind: (speedKmh: number, point?: string | null) => [
    point ? `Wind ${point} ${speedKmh} km/h` : `Wind ${speedKmh} km/h`,
    point ? `Vent ${point} ${speedKmh} km/h` : `Vent ${speedKmh} km/h`,
  ],
  weatherCardinals: [
    ['N', 'NE', 'E', 'SE', 'S', 'SW', 'W', 'NW'],
    ['N', 'NE', 'E', 'SE', 'S', 'SO', 'O', 'NO'],
  ],
  weatherHighLow: (high: number, low: number) => [`H:${high}°  L:${low}°`, `H:${high}°  B:${low}°`],
  weatherHighLowShort: (high: number, low: number) => [`${high}°/${low}°`, `${high}°/${low}°`],
  weatherToday: ['Today', "Aujourd'hui"],
});
