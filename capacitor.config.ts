import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  // The third part is the name of the brand.
  appId: 'com.example.korvanta',
  appName: 'Korvanta',
  webDir: 'dist/app',
  plugins: {
    SplashScreen: { launchAutoHide: false },
    Keyboard: { resize: 'native' },
    PushNotifications: { presentationOptions: ['badge', 'sound', 'alert'] },
  },
};

export default config;
