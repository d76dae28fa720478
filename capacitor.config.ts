export default {
  appId: 'com.volmera.app',
  appName: 'Volmera',
  webDir: 'dist',
  // Requests and cookies go through the phone's own HTTP: the service knows no pages of other origins.
  plugins: { CapacitorHttp: { enabled: true }, CapacitorCookies: { enabled: true } },
};
