package com.volmera.app;

import android.content.Intent;
import android.content.pm.PackageInfo;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** The other side of src/platform/phoneModule.ts. */
@CapacitorPlugin(name = "PhoneModule")
public class PhoneModule extends Plugin {
    @PluginMethod
    public void appInPackage(PluginCall call) {
        PackageInfo info = getContext().getPackageManager().getPackageArchiveInfo(call.getString("path"), 0);
        call.resolve(new JSObject().put("id", info == null ? null : info.packageName));
    }

    /** Whether the page before this one ended under the user's eyes. It is told once. */
    @PluginMethod
    public void wasPageLost(PluginCall call) {
        Intent start = getActivity().getIntent();
        call.resolve(new JSObject().put("lost", start.getBooleanExtra(MainActivity.PAGE_LOST, false)));
        start.removeExtra(MainActivity.PAGE_LOST);
    }

    /** All web views of an app share one cache. */
    @PluginMethod
    public void forgetPages(PluginCall call) {
        getActivity().runOnUiThread(() -> {
            getBridge().getWebView().clearCache(true);
            call.resolve();
        });
    }
}
