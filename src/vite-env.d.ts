interface ImportMetaEnv {
  readonly VITE_API_HOST: string;
  readonly VITE_WEB_HOST: string;
  readonly VITE_CLIENT_HOST: string;
  readonly VITE_STORE_HOST: string;
  readonly VITE_PASSWORD_KEY: string;
  readonly VITE_MODEL_KEY: string;
  readonly VITE_AES_IV: string;
  readonly VITE_WECHAT_APP_ID: string;
  readonly VITE_IOS_APP_ID: string;
}
