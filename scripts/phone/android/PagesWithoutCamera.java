package com.volmera.app;

import android.webkit.PermissionRequest;
import com.getcapacitor.annotation.CapacitorPlugin;
import ee.forgr.capacitor_inappbrowser.InAppBrowserPlugin;
import ee.forgr.capacitor_inappbrowser.WebViewDialog;

/** Takes the place of the web view's plugin, which would hand the app's right to the camera on to any page. */
@CapacitorPlugin(name = "InAppBrowser", requestCodes = { WebViewDialog.FILE_CHOOSER_REQUEST_CODE })
public class PagesWithoutCamera extends InAppBrowserPlugin {
    @Override
    public void handleCameraPermissionRequest(PermissionRequest request) {
        request.deny();
    }

    @Override
    public void handleMicrophonePermissionRequest(PermissionRequest request) {
        request.deny();
    }
}
